// Elements and actions built from data.
#pragma once

#include "platform/action.h"
#include "platform/element.h"

namespace HXUISystem {
/// Builds the tree of a layout or effect; the root carries the layout's name. Null when there is none.
Ref<HXUIElement> createElement(std::string_view layout);
bool hasLayout(std::string_view layout);
/// Adds the layouts of a file, replacing those of the same names. False when the file is missing or damaged.
bool loadUIFile(std::string_view path);
Ref<HXUIAction> createUIActionFromXmlText(std::string_view description);
/// GlobalDefine.Platform id: 0 unknown, 1 iOS, 2 Android, 3 Win32.
int getPlatformInfo();
void setPlatformInfo(int platform);
}  // namespace HXUISystem
