#pragma once

#include "Interface/QPGenericListModel.h"
#include "QPJoinableGamesViewModel.generated.h"

class APlayerController;
class ULocalUserInfo;
class UOnlineFriend;
class UQPSessionInformationModel;
class USessionInformation;
namespace UE::FieldNotification
{
	struct FFieldId;
}

/** A session, and the friends who play in it. There is always at least one friend. */
USTRUCT()
struct VARNHOLT_API FOnlineSessionInfoCache
{
	GENERATED_BODY()

	UPROPERTY()
	TSet<TObjectPtr<UOnlineFriend>> Friends;
	UPROPERTY()
	TObjectPtr<UQPSessionInformationModel> SessionInfoModel;
};

/**
 * List of sessions in which friends play, in the order in which they appeared. Can also join games by session ID or host address. Game
 * thread only.
 */
UCLASS()
class VARNHOLT_API UQPJoinableGamesViewModel : public UQPGenericListModel
{
	GENERATED_BODY()
public:
	/** Sets the user whose friends are listed. Must be called only once. */
	UFUNCTION(BlueprintCallable)
	void SetLocalUser(ULocalUserInfo* localUser);
	/** Reports an error as a gameplay event. */
	UFUNCTION(BlueprintCallable)
	void JoinCustomGame(APlayerController* playerController, const FString& sessionIdOrAddress);

private:
	void FriendAdded(UOnlineFriend* buddy);
	void FriendRemoved(UOnlineFriend* buddy);
	void FriendGameSessionChanged(UObject* buddy, UE::FieldNotification::FFieldId field);
	void UpdateFriendSession(UOnlineFriend* buddy, USessionInformation* session);
	void Join(APlayerController* playerController, USessionInformation* session, const FString& address) const;
	void ReportFailure(const TCHAR* message) const;

	UPROPERTY(BlueprintReadOnly)
	TObjectPtr<ULocalUserInfo> mLocalUser;
	UPROPERTY()
	TMap<TObjectPtr<USessionInformation>, FOnlineSessionInfoCache> mJoinableOnlineSessions;
	UPROPERTY()
	TMap<TObjectPtr<UOnlineFriend>, TObjectPtr<USessionInformation>> mFriendSessionMap;
};
