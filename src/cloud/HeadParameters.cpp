/*
 * Copies the connection values out of CloudInitializing, or gives empty ones where it doesn't
 * exist.
 */
#include "cloud/HeadParameters.h"

#include "cloud/CloudInitializing.h"

HeadParameters HeadParameters::Current() {
    const engine::Ref<CloudInitializing> settings = CloudInitializing::Instance;
    if (!settings) return {};
    // In the order of the members; swapped strings would still compile.
    return {settings->Token, settings->AppID, settings->AppKey, settings->ServerType, settings->Url};
}
