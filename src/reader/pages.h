// The pages of this library, and the QML types behind them.
#pragma once

namespace reader {

// Gives each its route; called once, before the first page opens.
void addReaderPages();

}
