// How windows and cells come and go: they pop up past their size and settle, or fly in and out.
#pragma once

#include "platform/ui/action.h"

/// Scales are factors, places are fractions of the parent ({0.5, 0.5}: its centre). `done` is called with the
/// element at the end. A rebound above 0 overshoots, or first backs off, by that share of the way.
namespace WinAction {
Ref<HXUIAction> scaleEffectIn(Point begin = {0, 0}, Point end = {1, 1}, double seconds = 0.1,
                              Callback done = {});
Ref<HXUIAction> scaleEffectOut(Point begin = {1, 1}, Point end = {0, 0}, double seconds = 0.1,
                               Callback done = {});
Ref<HXUIAction> FlyEffectIn(Point begin = {0, 0.5}, Point end = {0.5, 0.5}, double seconds = 0.2,
                            double rebound = 0, Callback done = {});
Ref<HXUIAction> FlyEffectOut(Point begin = {0.5, 0.5}, Point end = {1, 0.5}, double seconds = 0.25,
                             double rebound = 0, Callback done = {});

// These run the actions above on an element. Those that lead out begin where it stands. Only tests call
// scaleEffectOutWithSprite so far.
void scaleEffectInWithSprite(HXUIElement& element, Point begin, Point end = {1, 1}, double seconds = 0.1,
                             Callback done = {});
void scaleEffectOutWithSprite(HXUIElement& element, Point end = {0, 0}, double seconds = 0.1,
                              Callback done = {});
void FlyEffectInWithSprite(HXUIElement& element, Point begin, Point end = {0.5, 0.5}, double seconds = 0.2,
                           double rebound = 0, Callback done = {});
void FlyEffectOutWithSprite(HXUIElement& element, Point end = {1, 0.5}, double seconds = 0.25,
                            double rebound = 0, Callback done = {});
}  // namespace WinAction
