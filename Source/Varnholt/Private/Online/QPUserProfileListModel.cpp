#include "Online/QPUserProfileListModel.h"

#include "Blueprint/UserWidget.h"
#include "Engine/GameInstance.h"
#include "GameplayTagContainerViewModel.h"
#include "LocalUserInfo.h"
#include "NetlaceState.h"
#include "NetlaceSubsystem.h"
#include "OnlineUserInfo.h"

void UQPUserProfileListModel::SetLocalUserInfo(ULocalUserInfo* userInfo)
{
	if (mUserInfo != userInfo)
	{
		UE_MVVM_SET_PROPERTY_VALUE(mUserInfo, userInfo);
		RebuildList();
	}
}

void UQPUserProfileListModel::SetRowDescriptorTable(UDataTable* table)
{
	if (mRowDescTable != table)
	{
		mRowDescTable = table;
		RebuildList();
	}
}

void UQPUserProfileListModel::RebuildList()
{
	const bool hadEntries = !mListEntries.IsEmpty();
	mListEntries.Empty();
	const UGameInstance* const game = IsValid(mUserInfo) ? mUserInfo->GetGameInstance() : nullptr;
	const UNetlaceSubsystem* const online = UGameInstance::GetSubsystem<UNetlaceSubsystem>(game);
	if (online && IsValid(mRowDescTable))
	{
		const UGameplayTagContainerViewModel& user = *mUserInfo->GetOnlineUserInfo()->GetTagContainer();
		const UGameplayTagContainerViewModel& platform = *online->GetNetlaceState()->GetTagContainer();
		TArray<FUserProfileRowDesc*> rows;
		mRowDescTable->GetAllRows(TEXT("user profile"), rows);
		for (const FUserProfileRowDesc* const row : rows)
		{
			if (user.HasAllExact(row->RequiredUserTags) && platform.HasAllExact(row->RequiredPlatformTraits))
			{
				UQPGenericListItemDescriptor* const entry = NewObject<UQPGenericListItemDescriptor>(this);
				entry->mWidgetClass = TSubclassOf<UUserWidget>(row->WidgetClass.LoadSynchronous()).Get();
				entry->mObject = mUserInfo;
				mListEntries.Add(entry);
			}
		}
	}
	if (hadEntries || !mListEntries.IsEmpty())
	{
		UE_MVVM_BROADCAST_FIELD_VALUE_CHANGED(mListEntries);
	}
}
