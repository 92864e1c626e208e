#include "openfl/net/URLRequest.h"

const Class& URLRequest::classTable() {
    static const Class& table = define<URLRequest, Object>("openfl.net.URLRequest")
                                    .constructor<std::string>({""})
                                    .field("url", &URLRequest::url);
    return table;
}
