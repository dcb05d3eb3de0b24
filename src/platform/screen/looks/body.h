// Whoever walks on two legs.
#pragma once

#include "platform/screen/figure.h"

struct Body {
  Color skin, shirt, trousers, hat;
  double width = 1, reach = 0;  // reach: how far the hands are stretched out
  bool walks = false, armed = false, wild = false;
};

void drawBody(Figure& f, const Body& body);
