// Elements and actions built from data; docs/formats.md describes the layout files.
#pragma once

#include "platform/ui/action.h"
#include "platform/ui/element.h"

namespace HXUISystem {
/// Builds the tree of a layout or effect; the root carries the layout's name. Null when there is none. A
/// layout that isn't loaded yet is looked for in "layouts/<name>.xml".
Ref<HXUIElement> createElement(std::string_view layout);
bool hasLayout(std::string_view layout);
/// Reports each handler that the layout names and the object lacks.
void checkHandlers(std::string_view name, const Object& receiver);
/// Adds the layouts of a file, replacing those of the same names. False when the file is missing or damaged.
bool loadUIFile(std::string_view path);
/// Adds the layouts of a text like that of such a file.
bool loadLayouts(std::string_view xml);
/// Builds an action from a text written as in a layout. Gives null when the text is none. Only tests call
/// this so far.
Ref<HXUIAction> createUIActionFromXmlText(std::string_view description);
/// Gives the platform as in GlobalDefine::Platform: 0 unknown, 1 iOS, 2 Android, 3 Win32.
int getPlatformInfo();
void setPlatformInfo(int platform);
}  // namespace HXUISystem
