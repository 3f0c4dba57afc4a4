/*
 * Builds the preset search sites from a name, a base address and a search path. Each accessor
 * makes its site on its first call and hands out the same object from then on, while `presets`
 * returns copies.
 */
#include "model/engine_ext.h"

namespace reader {

namespace {

// `site` must not end with a slash, since both paths appended to it begin with one.
Site engine(const QString& name, const QString& site, const QString& search)
{
    return Site::unique(name, site + search, site + "/favicon.ico");
}

}

const Site& EngineExt::baidu()
{
    static const Site site = engine("百度", "https://m.baidu.com", "/s?word={query}");
    return site;
}

const Site& EngineExt::sogou()
{
    static const Site site = engine("搜狗", "https://m.sogou.com", "/web/searchList.jsp?keyword={query}");
    return site;
}

const Site& EngineExt::s360()
{
    static const Site site = engine("360", "https://m.so.com", "/s?q={query}");
    return site;
}

const Site& EngineExt::shenma()
{
    static const Site site = engine("神马", "https://m.sm.cn", "/s?q={query}");
    return site;
}

QList<Site> EngineExt::presets() { return {baidu(), shenma(), s360(), sogou()}; }

}
