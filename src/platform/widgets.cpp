#include "platform/widgets.h"

SCP_METHODS(HXUIPicture)
