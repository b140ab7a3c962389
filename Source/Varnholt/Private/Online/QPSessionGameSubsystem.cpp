#include "Online/QPSessionGameSubsystem.h"

#include "CommonUserSubsystem.h"
#include "LocalUserInfo.h"
#include "NetlaceState.h"
#include "NetlaceSubsystem.h"
#include "Online/QPSessionInformationModel.h"
#include "SessionMigrationSequence.h"
#include "Subsystems/SubsystemCollection.h"
#include "Templates/Casts.h"
#include "UObject/ObjectGlobals.h"

void UQPSessionGameSubsystem::Initialize(FSubsystemCollectionBase& collection)
{
	Super::Initialize(collection);
	UNetlaceSubsystem* const online = collection.InitializeDependency<UNetlaceSubsystem>();
	UCommonUserSubsystem* const users = collection.InitializeDependency<UCommonUserSubsystem>();
	if (!online || !users)
	{
		return;
	}
	FOnLocalUserInfoCreated onCreated;
	onCreated.BindUFunction(this, TEXT("FirstLocalUserInfoCreated"));
	users->WhenLocalUserInfoIsCreated(FPlatformUserId::CreateFromInternalId(0), onCreated);
	online->GetNetlaceState()->AddFieldValueChangedDelegate(TEXT("PendingSessionMigration"),
		FFieldValueChangedDelegate::CreateUObject(this, &ThisClass::OnPendingSessionMigrationChanged));
}

void UQPSessionGameSubsystem::FirstLocalUserInfoCreated(ULocalUserInfo* user)
{
	mFirstLocalUser = user;
	user->AddFieldValueChangedDelegate(
		TEXT("GameSession"), FFieldValueChangedDelegate::CreateUObject(this, &ThisClass::GameSessionChanged));
}

void UQPSessionGameSubsystem::OnPendingSessionMigrationChanged(UObject* state, UE::FieldNotification::FFieldId)
{
	USessionMigrationSequence* const migration = CastChecked<UNetlaceState>(state)->GetPendingSessionMigrationSequence();
	if (IsValid(migration))
	{
		migration->AddOnSessionSetupCompleteDelegate(
			FSimpleDelegate::CreateWeakLambda(this, [this, migration] { AboutToTravel(migration->GetSessionInformation()); }));
	}
}

void UQPSessionGameSubsystem::AboutToTravel(USessionInformation* session)
{
	mSessionInfoModel = NewObject<UQPSessionInformationModel>(this);
	mSessionInfoModel->SetOnlineSessionInfo(session);
}

void UQPSessionGameSubsystem::GameSessionChanged(UObject*, UE::FieldNotification::FFieldId)
{
	check(IsValid(mFirstLocalUser.Get()));
	if (mSessionInfoModel && mFirstLocalUser->GetGameSession() != mSessionInfoModel->GetOnlineSession())
	{
		mSessionInfoModel = nullptr;
	}
}
