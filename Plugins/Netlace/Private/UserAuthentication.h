#pragma once

#include "HAL/PlatformUserId.h"
#include "OnlineAsyncOperation.h"
#include "UserAuthentication.generated.h"

/** Logs a user in to the platform's own service. There are no other services, so later logins change nothing. */
UCLASS()
class UUserAuthentication : public UOnlineAsyncOperation
{
	GENERATED_BODY()

public:
	FPlatformUserId PlatformUser;

protected:
	void Run() override;
};
