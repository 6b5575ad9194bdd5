#pragma once
#include <map>
#include <memory>
#include <nlohmann/json_fwd.hpp>
#include <string>

#include "engine/types/Script.h"

namespace brawl::Tovakit::Ventrel3d {

enum class OrderStatus {
    OS_PREPARING = 0,
    OS_SDK_CHECKING = 1,
    OS_SDK_CHECK_OK = 2,
    OS_SDK_CHECK_ERR = 3,
    OS_GS_CHECKING = 4,
    OS_GS_CHECK_OK = 5,
    OS_GS_CHECK_ERR = 6,
    OS_WRONG_PRODUCT_ID = 7,
};

/// Something that can be bought.
struct QoProduct {
    std::string id;
    std::string name;
    float price = 0;
    int eRatio = 0;
    std::map<std::string, std::string> sdkPids;  ///< the id in other shops
    std::string payChannel;
};

/// An order as it travels between the game and the publisher's shop.
class QoOrderInfo {
public:
    QoOrderInfo();
    /// Throws when something needed is missing or of the wrong kind.
    static QoOrderInfo FromJsonData(const nlohmann::json& json);
    /// As JSON, in the order of the fields.
    std::string ToJsonData() const;

    /// Makes a product known, here and to the shop. Throws when it is known already.
    static void regProduct(const std::string& pId, const std::string& pName, float pPrice, int eRatio);
    static void regProduct(const std::string& pId, const std::string& pName, float pPrice, int eRatio,
                           const std::map<std::string, std::string>& sdkPids);
    static std::shared_ptr<QoProduct> getProduct(const std::string& pid);
    static bool hasProduct(const std::string& pid);
    /// For scripts that start afresh and register everything again.
    static void ForgetProducts();

    // The keys of its JSON, and of the shop's products
    static constexpr const char* ORDER_ID = "orderId";
    static constexpr const char* ORDER_SDK_ID = "sdkOrderId";
    static constexpr const char* PRODUCT_ID = "pid";
    static constexpr const char* PRODUCT_NAME = "productName";
    static constexpr const char* PRICE = "productPrice";
    static constexpr const char* ERATIO = "eRatio";
    static constexpr const char* SDKPIDS = "sdkPids";
    static constexpr const char* PRODUCT_PRICE = "productCurrentPrice";
    static constexpr const char* PRODUCT_COUNT = "productCount";
    static constexpr const char* ORDER_DESC = "orderDesc";
    static constexpr const char* ORDER_STATUS = "orderStatus";
    static constexpr const char* ORDER_ERR_REASON = "orderErrReason";
    static constexpr const char* ORDER_ETC = "orderEtc";
    static constexpr const char* SIGNATURE = "signature";
    static constexpr const char* ORDER_CHANNEL = "orderChannel";
    static constexpr const char* USER_DATA = "userData";
    static constexpr const char* TRANSACTION_RECEIPT = "transactionReceipt";
    static constexpr const char* SERVER_ID = "serverid";

    std::string orderId;
    std::string sdkOrderId;
    std::string productId;
    float productCurrentPrice = -1;
    int productCount = 1;
    std::string orderDesc;
    OrderStatus orderStatus = OrderStatus::OS_PREPARING;
    std::string orderErrReason;
    std::string orderEtc;
    std::string signature;
    std::string orderChannel;
    std::string transactionReceipt;
    std::string userData;
    std::string serverID;

private:
    static std::shared_ptr<QoProduct> AddProduct(QoProduct product);

    static std::map<std::string, std::shared_ptr<QoProduct>> productList;
};

/// "OS_SDK_CHECK_OK"; a number that stands for nothing as it is.
std::string NameOf(OrderStatus status);

}  // namespace brawl::Tovakit::Ventrel3d
