// The products that this title sells.
#pragma once

class CurSkinPaymentInitor {
public:
    // Fills the catalogue. A build of another title or sales channel sells nothing.
    static void InitPayment();
};
