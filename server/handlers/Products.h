// What is sold for money: "products" of data/server/shop.json. Every product pays its "tickets" in diamonds,
// and on top its "firstGift" the first time and its "gift" after that.
// A "type" that does more says so once, in its feature's file:
//
//   const ProductType cards(1, {.give = startCard, .describe = tellWhichAreOnSale});
#pragma once

#include "server/Handler.h"

struct ProductEffect {
  /// Gives what was bought. It runs once for each paid order, and may add to its confirmation. It must not
  /// refuse: the money is taken.
  void (*give)(Visitor& visitor, const Table& product, Table& confirmation) = nullptr;
  /// Describes what is on sale: it may change the reply that lists the products, "bIsBuyMonthCard",
  /// "sBuyMonthCardTip" ...
  void (*describe)(Visitor& visitor, Table& productList) = nullptr;
};

struct ProductType {
  ProductType(int type, ProductEffect effect);
};
