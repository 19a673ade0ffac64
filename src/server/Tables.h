// The database's tables, and the steps by which an older database comes to have them. It holds the number of the steps
// that it has behind it, so that a server knows which are left.
#pragma once

#include "server/Connection.h"

namespace server {

class Tables {
public:
    // Inside a transaction. Throws where a newer server has made the tables.
    static void BringUpToDate(Connection& connection, bool isFile);
};

}  // namespace server
