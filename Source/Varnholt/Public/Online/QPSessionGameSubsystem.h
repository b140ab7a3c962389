#pragma once

#include "Subsystems/GameInstanceSubsystem.h"
#include "QPSessionGameSubsystem.generated.h"

class ULocalUserInfo;
class UNetlaceState;
class UQPSessionInformationModel;
class USessionInformation;
namespace UE::FieldNotification
{
	struct FFieldId;
}

/** Stores the online session of the first local player, for the screens that show it. */
UCLASS()
class VARNHOLT_API UQPSessionGameSubsystem : public UGameInstanceSubsystem
{
	GENERATED_BODY()
public:
	void Initialize(FSubsystemCollectionBase& collection) override;

	/** Null outside online sessions. */
	UFUNCTION(BlueprintPure)
	UQPSessionInformationModel* GetSessionInformationModel() const { return mSessionInfoModel; }

private:
	UFUNCTION()
	void FirstLocalUserInfoCreated(ULocalUserInfo* user);
	void OnPendingSessionMigrationChanged(UObject* state, UE::FieldNotification::FFieldId field);
	void GameSessionChanged(UObject* user, UE::FieldNotification::FFieldId field);
	UFUNCTION()
	void AboutToTravel(USessionInformation* session);

	UPROPERTY()
	TObjectPtr<UQPSessionInformationModel> mSessionInfoModel;
	UPROPERTY()
	TObjectPtr<ULocalUserInfo> mFirstLocalUser;
};
