// Books in all the states that tiles tell apart.
import QtQuick
import Reader.Samples

QtObject {
    readonly property var books: [Samples.book({
                "name": "三体",
                "author": "刘慈欣",
                "kind": "科幻,完本,长篇小说",
                "origin": "https://a",
                "originName": "晨光书库",
                "bookUrl": "1",
                "intro": "文化大革命如火如荼进行的同时，军方探寻外星文明的绝秘计划“红岸工程”取得了突破性进展。",
                "latestChapterTitle": "第三十六章 人列计算机",
                "totalChapterNum": 36,
                "durChapterIndex": 12,
                "canUpdate": 1,
                "lastCheckTime": Date.now() - 5000000,
                "loading": true
            }), Samples.book({
                "name": "关于我在异世界转生成为图书管理员之后不得不整理三千万册藏书这件事（修订版）",
                "author": "一个名字特别特别长的作者，还带着他的笔名",
                "kind": "轻小说",
                "origin": "https://a",
                "originName": "一个名字很长很长的书源 (v2.0)",
                "bookUrl": "2",
                "latestChapterTitle": "第一千二百三十四章 图书馆的地下三层究竟藏着什么样的秘密呢？请看下回分解",
                "lastCheckCount": 1,
                "totalChapterNum": 1234,
                "durChapterIndex": 0,
                "canUpdate": 1,
                "lastCheckTime": Date.now() - 500000000,
                "sourceWeight": -3
            }), Samples.book({
                "name": "The Strange Case of Dr Jekyll and Mr Hyde, with Other Fables and Unfinished Tales",
                "author": "Robert Louis Stevenson",
                "origin": "/books/jekyll.epub",
                "bookUrl": "3",
                "intro": "Mr. Utterson the lawyer was a man of a rugged countenance that was never lighted by a smile.",
                "latestChapterTitle": "Henry Jekyll's Full Statement of the Case",
                "canUpdate": 0,
                "sourceWeight": -6
            }), Samples.book({
                "name": "紅樓夢 Dream of the Red Chamber",
                "author": "曹雪芹",
                "origin": "/books/hong.txt",
                "bookUrl": "4",
                "latestChapterTitle": "",
                "lastCheckCount": 1,
                "canUpdate": 1,
                "sourceWeight": 1
            }), Samples.book({
                "name": "城南旧事",
                "author": "",
                "origin": "https://b",
                "originName": "旧书摊",
                "coverUrl": "http://127.0.0.1:9/none.jpg",
                "bookUrl": "5",
                "canUpdate": 1,
                "lastCheckCount": 1
            }), Samples.advert(), Samples.book({
                "name": "围城",
                "author": "钱锺书",
                "origin": "https://b",
                "originName": "旧书摊",
                "bookUrl": "6",
                "canUpdate": 1,
                "totalChapterNum": 9,
                "lastCheckCount": 1
            }), Samples.book({
                "name": "边城",
                "author": "沈从文",
                "origin": "https://b",
                "originName": "旧书摊",
                "bookUrl": "7",
                "canUpdate": 1,
                "lastCheckCount": 1
            }), Samples.book({
                "name": "呐喊",
                "author": "鲁迅",
                "origin": "https://b",
                "originName": "旧书摊",
                "bookUrl": "8",
                "canUpdate": 1,
                "lastCheckCount": 1
            }), Samples.book({
                "name": "Walden",
                "author": "H. D. Thoreau",
                "origin": "https://b",
                "originName": "Shelf",
                "bookUrl": "9",
                "canUpdate": 1,
                "lastCheckCount": 1
            })]
}
