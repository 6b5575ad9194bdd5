/*
 * Converts shop orders to and from JSON and keeps the game's register of products. Both regProduct
 * overloads store the product in the shared productList before they tell the Java SDK, so a
 * duplicate id throws before that call. Lookups then go two ways: getProduct reads the game's map,
 * while hasProduct asks the SDK.
 */
#include "game/sdk/records/QoOrderInfo.h"

#include <nlohmann/json.hpp>
#include <stdexcept>

#include "game/sdk/JavaClass.h"
#include "game/sdk/SdkV3d.h"
#include "game/sdk/StrictJson.h"

namespace brawl::Tovakit::Ventrel3d {

using nlohmann::json;
using nlohmann::ordered_json;

std::map<std::string, std::shared_ptr<QoProduct>> QoOrderInfo::productList;

namespace {

constexpr const char* SDK_JAVA_CLASS_ORDERINFO = "com.tessaly.tovakit.base.OrderInfo";

// A missing key and a JSON null both give an empty text. Other values must still pass GetText.
std::string GetOptionalText(const json& object, const char* key) {
    const auto found = object.find(key);
    return found == object.end() || found->is_null() ? "" : StrictJson::GetText(*found);
}

}  // namespace

std::string NameOf(OrderStatus status) {
    static constexpr const char* kNames[] = {"OS_PREPARING",     "OS_SDK_CHECKING",    "OS_SDK_CHECK_OK",
                                             "OS_SDK_CHECK_ERR", "OS_GS_CHECKING",     "OS_GS_CHECK_OK",
                                             "OS_GS_CHECK_ERR",  "OS_WRONG_PRODUCT_ID"};
    const auto number = static_cast<size_t>(status);
    // The cast to size_t lets one comparison cover both ends of the range: -1 becomes a huge
    // number, fails the test and is returned as "-1", and 8 gives "8". The names must stay in the
    // order of the enum values.
    return number < std::size(kNames) ? kNames[number] : std::to_string(static_cast<int>(status));
}

QoOrderInfo::QoOrderInfo() {}

QoOrderInfo QoOrderInfo::FromJsonData(const json& order) {
    const auto text = [&](const char* key) { return StrictJson::GetText(StrictJson::GetMember(order, key)); };
    QoOrderInfo info;
    info.orderId = text(ORDER_ID);
    info.sdkOrderId = text(ORDER_SDK_ID);
    info.productId = text(PRODUCT_ID);
    info.orderDesc = text(ORDER_DESC);
    info.orderErrReason = text(ORDER_ERR_REASON);
    info.orderEtc = text(ORDER_ETC);
    info.productCurrentPrice = StrictJson::ToNumber<float>(StrictJson::GetMember(order, PRODUCT_PRICE));
    info.productCount = StrictJson::ToNumber<int>(StrictJson::GetMember(order, PRODUCT_COUNT));
    // The cast doesn't check the range, so an unknown status such as 9 is kept and written back
    // unchanged by ToJsonData.
    info.orderStatus = static_cast<OrderStatus>(StrictJson::ToNumber<int>(StrictJson::GetMember(order, ORDER_STATUS)));
    info.signature = GetOptionalText(order, SIGNATURE);
    info.orderChannel = GetOptionalText(order, ORDER_CHANNEL);
    info.transactionReceipt = GetOptionalText(order, TRANSACTION_RECEIPT);
    info.userData = GetOptionalText(order, USER_DATA);
    info.serverID = GetOptionalText(order, SERVER_ID);
    return info;
}

std::string QoOrderInfo::ToJsonData() const {
    // The price is widened from float to double, so 0.1f is written as 0.10000000149011612.
    // Optional texts that are empty are written as "", which FromJsonData reads back as the same
    // value.
    return ordered_json{{ORDER_ID, orderId},
                        {ORDER_SDK_ID, sdkOrderId},
                        {PRODUCT_ID, productId},
                        {PRODUCT_PRICE, double{productCurrentPrice}},
                        {PRODUCT_COUNT, productCount},
                        {ORDER_DESC, orderDesc},
                        {ORDER_STATUS, static_cast<int>(orderStatus)},
                        {ORDER_ERR_REASON, orderErrReason},
                        {ORDER_ETC, orderEtc},
                        {SIGNATURE, signature},
                        {ORDER_CHANNEL, orderChannel},
                        {TRANSACTION_RECEIPT, transactionReceipt},
                        {USER_DATA, userData},
                        {SERVER_ID, serverID}}
        .dump();
}

std::shared_ptr<QoProduct> QoOrderInfo::AddProduct(QoProduct product) {
    // try_emplace leaves an existing entry untouched. The product is copied, not moved, because
    // product.id is passed by reference as the key and is needed again for the error message.
    const auto [entry, isNew] = productList.try_emplace(product.id, std::make_shared<QoProduct>(product));
    if (!isNew) throw std::runtime_error("the product " + product.id + " is already registered");
    return entry->second;
}

void QoOrderInfo::regProduct(const std::string& id, const std::string& name, float price, int eRatio) {
    AddProduct({.id = id, .name = name, .price = price, .eRatio = eRatio});
    SdkV3d::callRawSdkApi(SDK_JAVA_CLASS_ORDERINFO, "regProduct", {id, name, price, eRatio});
}

void QoOrderInfo::regProduct(const std::string& id, const std::string& name, float price, int eRatio,
                             const std::map<std::string, std::string>& sdkPids) {
    AddProduct({.id = id, .name = name, .price = price, .eRatio = eRatio, .sdkPids = sdkPids});
    // The product's price has the key PRICE, unlike the price in an order, which uses
    // PRODUCT_PRICE. This overload passes one JSON text to the SDK, where the other passes four
    // separate values.
    const ordered_json product = {
        {PRODUCT_ID, id}, {PRODUCT_NAME, name}, {PRICE, double{price}}, {ERATIO, eRatio}, {SDKPIDS, sdkPids}};
    SdkV3d::callRawSdkApi(SDK_JAVA_CLASS_ORDERINFO, "regProduct", {product.dump()});
}

// Returns the stored object itself, so a change made through the pointer is seen by later lookups.
// An unknown id gives null.
std::shared_ptr<QoProduct> QoOrderInfo::getProduct(const std::string& id) {
    const auto found = productList.find(id);
    return found == productList.end() ? nullptr : found->second;
}

bool QoOrderInfo::hasProduct(const std::string& id) {
    return SdkV3d::callRawSdkApiReturnBool(SDK_JAVA_CLASS_ORDERINFO, "hasProduct", {id});
}

// Clears the game's map without calling the SDK. Products that are still held through a pointer
// stay alive.
void QoOrderInfo::RemoveAllProducts() { productList.clear(); }

}  // namespace brawl::Tovakit::Ventrel3d
