#include "OnlineUserInfo.h"

#include "GameplayTagContainerViewModel.h"
#include "OnlineBackend.h"

UOnlineUserInfo::UOnlineUserInfo()
{
	TagContainer = CreateDefaultSubobject<UGameplayTagContainerViewModel>(TEXT("TagContainer"));
}

void UOnlineUserInfo::GetUserBackendLinks(TArray<UOnlineUserBackendLink*>& outLinks) const
{
	for (UOnlineUserBackendLink* link : BackendLinks)
	{
		outLinks.Add(link);
	}
}

UOnlineUserBackendLink* UOnlineUserInfo::GetBackendLink(const UOnlineBackend* backend) const
{
	const TObjectPtr<UOnlineUserBackendLink>* const link = BackendLinks.FindByPredicate(
		[backend](const UOnlineUserBackendLink* candidate) { return candidate->GetOnlineBackend() == backend; });
	return link ? link->Get() : nullptr;
}
