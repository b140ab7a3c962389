#include "UserAuthentication.h"

#include "CommonUserSubsystem.h"
#include "LocalUserInfo.h"
#include "OnlineBackend.h"
#include "OnlineSubsystem.h"

void UUserAuthentication::Run()
{
	ULocalUserInfo* const user = GetTypedOuter<UCommonUserSubsystem>()->GetUserInfoForPlatformUser(PlatformUser);
	UOnlineBackend* const backend = user ? user->GetPlatformBackend() : nullptr;
	const IOnlineSubsystem* const service = IOnlineSubsystem::Get();
	if (service && backend && backend->GetOnlineServicesType() == UE::Online::EOnlineServices::Null)
	{
		user->LogIn(backend, service->GetAccountId(PlatformUser), service->GetNickname(PlatformUser));
	}
	Finish(true);
}
