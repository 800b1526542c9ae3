#include "game/hosted/play_fab_backend_controller.h"

namespace Durazi {

using engine::Task;
using Backend = PlayFabBackendController;

// ---- devices, the desktop store, the recovery code

Task<LinkAndroidDeviceIDResult> Backend::LinkAndroidDeviceId(LinkAndroidDeviceIDRequest request) {
    return client_->LinkAndroidDeviceID(std::move(request));
}
Task<UnlinkAndroidDeviceIDResult> Backend::UnlinkAndroidDeviceId(UnlinkAndroidDeviceIDRequest request) {
    return client_->UnlinkAndroidDeviceID(std::move(request));
}
Task<LinkIOSDeviceIDResult> Backend::LinkIOSDeviceId(LinkIOSDeviceIDRequest request) {
    return client_->LinkIOSDeviceID(std::move(request));
}
Task<UnlinkIOSDeviceIDResult> Backend::UnlinkIOSDeviceId(UnlinkIOSDeviceIDRequest request) {
    return client_->UnlinkIOSDeviceID(std::move(request));
}
Task<LinkSteamAccountResult> Backend::LinkSteamAccount(LinkSteamAccountRequest request) {
    return client_->LinkSteamAccount(std::move(request));
}
Task<UnlinkSteamAccountResult> Backend::UnlinkSteamAccount(UnlinkSteamAccountRequest request) {
    return client_->UnlinkSteamAccount(std::move(request));
}
Task<LinkCustomIDResult> Backend::LinkCustomId(LinkCustomIDRequest request) {
    return client_->LinkCustomID(std::move(request));
}
Task<LoginResult> Backend::LoginWithCustomId(LoginWithCustomIDRequest request) {
    return client_->LoginWithCustomID(std::move(request));
}
Task<UnlinkCustomIDResult> Backend::UnlinkCustomId(UnlinkCustomIDRequest request) {
    return client_->UnlinkCustomID(std::move(request));
}

// ---- names elsewhere

Task<EmptyResult> Backend::LinkApple(LinkAppleRequest request) {
    return client_->LinkApple(std::move(request));
}
Task<LoginResult> Backend::LoginWithApple(LoginWithAppleRequest request) {
    return client_->LoginWithApple(std::move(request));
}
Task<EmptyResponse> Backend::UnlinkApple(UnlinkAppleRequest request) {
    return client_->UnlinkApple(std::move(request));
}
Task<LinkGoogleAccountResult> Backend::LinkGoogleAccount(LinkGoogleAccountRequest request) {
    return client_->LinkGoogleAccount(std::move(request));
}
Task<LoginResult> Backend::LoginWithGoogleAccount(LoginWithGoogleAccountRequest request) {
    return client_->LoginWithGoogleAccount(std::move(request));
}
Task<UnlinkGoogleAccountResult> Backend::UnlinkGoogleAccount(UnlinkGoogleAccountRequest request) {
    return client_->UnlinkGoogleAccount(std::move(request));
}
Task<LinkFacebookAccountResult> Backend::LinkFacebookAccount(LinkFacebookAccountRequest request) {
    return client_->LinkFacebookAccount(std::move(request));
}
Task<LoginResult> Backend::LoginWithFacebook(LoginWithFacebookRequest request) {
    return client_->LoginWithFacebook(std::move(request));
}
Task<UnlinkFacebookAccountResult> Backend::UnlinkFacebookAccount(UnlinkFacebookAccountRequest request) {
    return client_->UnlinkFacebookAccount(std::move(request));
}
Task<AddGenericIDResult> Backend::AddGenericId(AddGenericIDRequest request) {
    return client_->AddGenericID(std::move(request));
}

// ---- who has them

Task<GetAccountInfoResult> Backend::GetAccountInfo(GetAccountInfoRequest request) {
    return client_->GetAccountInfo(std::move(request));
}
Task<GetPlayFabIDsFromGoogleIDsResult> Backend::GetPlayFabIDsFromGoogleIDs(GetPlayFabIDsFromGoogleIDsRequest request) {
    return client_->GetPlayFabIDsFromGoogleIDs(std::move(request));
}
Task<GetPlayFabIDsFromFacebookIDsResult> Backend::GetPlayFabIDsFromFacebookIDs(
    GetPlayFabIDsFromFacebookIDsRequest request) {
    return client_->GetPlayFabIDsFromFacebookIDs(std::move(request));
}
Task<GetPlayFabIDsFromGenericIDsResult> Backend::GetPlayfabIdsFromGenericIDs(
    GetPlayFabIDsFromGenericIDsRequest request) {
    return client_->GetPlayFabIDsFromGenericIDs(std::move(request));
}

Task<PurchaseItemResult> Backend::PurchaseItem(PurchaseItemRequest request) {
    return client_->PurchaseItem(std::move(request));
}

}  // namespace Durazi
