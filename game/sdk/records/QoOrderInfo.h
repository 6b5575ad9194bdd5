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

/// A product that players can buy.
struct QoProduct {
    std::string id;
    std::string name;
    float price = 0;
    int eRatio = 0;
    std::map<std::string, std::string> sdkPids;  ///< ids of the product in other shops
    std::string payChannel;
};

/// An order in the publisher's shop. The game and the SDK exchange it as JSON.
class QoOrderInfo {
public:
    QoOrderInfo();
    /// Reads an order. Throws an exception if a required value is missing or has the wrong type.
    static QoOrderInfo FromJsonData(const nlohmann::json& order);
    std::string ToJsonData() const;

    /// Registers a product in the game and in the SDK. Throws an exception if it is already registered.
    static void regProduct(const std::string& id, const std::string& name, float price, int eRatio);
    static void regProduct(const std::string& id, const std::string& name, float price, int eRatio,
                           const std::map<std::string, std::string>& sdkPids);
    static std::shared_ptr<QoProduct> getProduct(const std::string& id);
    static bool hasProduct(const std::string& id);
    /// Removes all products. Called when the scripts restart, because they register their products again.
    static void RemoveAllProducts();

    // Keys in the JSON of orders and products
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

/// The result of a purchase. Only for external scripts and patches. The game uses QoOrderInfo.
struct Payment {
    bool success = false;
    std::string order_id;
    std::string error_msg;
};

/// Returns the name of a status, for example "OS_SDK_CHECK_OK", or its number if there is no such status.
std::string NameOf(OrderStatus status);

}  // namespace brawl::Tovakit::Ventrel3d
