/*
 * Defines the shared connection state, which starts with all flags off and no server chosen.
 */
#include "Global/NetGlobalData.h"

NetGlobalDataTable NetGlobalData;
