// The account of a game without a server. It lives on this machine, which answers all that one machine can know.
#pragma once
#include "game/playerdata/backend/backend_controller.h"
#include "game/playerdata/backend/local_database.h"

namespace Durazi {

class LocalBackendController : public BackendController {
public:
    static constexpr const char* remoteId = "--local--";

    explicit LocalBackendController(engine::Asset<SharedConfigs> sharedConfigs);

    engine::Task<> Initialize(ErrorCallback onError = {}) override;
    engine::Task<> ReloadConfigs(ErrorCallback onError = {}) override;
    engine::Task<> Refresh(ErrorCallback onError = {}) override;
    engine::Task<> UploadProfile(std::shared_ptr<const ProfileData> profile, ErrorCallback onError = {}) override;
    engine::Task<std::shared_ptr<ProfileData>> LoadProfile(std::optional<std::string> remoteId = {},
                                                           ErrorCallback onError = {}) override;
    engine::Task<LoadLeaderboardResponse> LoadLeaderboard(LoadLeaderboardRequest request,
                                                          ErrorCallback onError = {}) override;
    engine::Task<std::vector<LeaderboardPlayerProfile>> LoadLeaderboardPlayerProfiles(
        std::vector<std::string> playerIds, ErrorCallback onError = {}) override;
    engine::Task<> LoadActivityTrackerData() override;
    engine::Task<LoadAllTimeBestRecordsResponse> LoadAllTimeBestRecords(LoadAllTimeBestRecordsRequest request,
                                                                        ErrorCallback onError = {}) override;
    std::pair<int, BestRatingRecords> InsertPlayRecordToBestRatingRecord(BestRatingRecords records,
                                                                         const PlayRecord& playRecord) const override;
    engine::Task<PurchaseSongsResponse> PurchaseSongs(PurchaseSongsRequest request,
                                                      ErrorCallback onError = {}) override;
    engine::Task<PurchaseSongBoxResponse> PurchaseSongBox(PurchaseSongBoxRequest request,
                                                          ErrorCallback onError = {}) override;
    engine::Task<GetServerTimeResponse> GetServerTime(GetServerTimeRequest request) override;
    engine::Task<RecoverAccountResult> RecoverAccount(std::string accountRecoveryCode) override;

    // For developers.
    int AddCoinCount(int delta);  // the new number of gems
    void SetStarCount(int stars);
    void ResetRewardJourneyData();
    void ClearBeatmapUnlockData();
    void ClearSongRecordData();
    bool BackupPlayRecords() const { return backupPlayRecords_; }  // see PlayRecordDatabase
    void SetBackupPlayRecords(bool backup);
    static void ExportPlayRecords();  // to the clipboard

    void FactoryReset();  // an account on which nobody has played

protected:
    engine::Task<RemoteProfile> LoadRemoteProfile(ErrorCallback onError) override;
    engine::Task<> SaveRemoteProfile(RemoteProfile profile, ErrorCallback onError) override;
    engine::Task<UploadPlayRecordResponse> UploadPlayRecordInternal(UploadPlayRecordRequest request,
                                                                    ErrorCallback onError) override;
    engine::Task<RewardRedemptionResponse> RedeemRoadReward(RewardRedemptionRequest request,
                                                            ErrorCallback onError) override;
    engine::Task<DailyRewardGenerationResponse> DailyRewardGeneration(DailyRewardGenerationRequest request,
                                                                      bool useWrappedRun,
                                                                      ErrorCallback onError) override;
    engine::Task<ExpPathRedemptionResponse> ExpPathRedeemLevel(ExpPathRedemptionRequest request,
                                                               ErrorCallback onError) override;
    engine::Task<ExpPathSkipLevelResponse> ExpPathSkipLevel(ExpPathSkipLevelRequest request,
                                                            ErrorCallback onError) override;

private:
    template <class Request, class Response>
    Response Answer(Response (AccountRules::*rule)(const Request&, Account&) const, Request request);
    void LoadAccount();
    void Store(Account next);  // all of it or, with an error, nothing
    void Publish();
    template <class Change>
    void ChangeForDevelopers(Change change);
    RemoteProfile StoredProfile();

    AccountRules rules_;
    Account account_;  // as it is in the file; what others see and change is the state above
    LocalDatabase database_;
    bool backupPlayRecords_ = false;
};

}  // namespace Durazi
