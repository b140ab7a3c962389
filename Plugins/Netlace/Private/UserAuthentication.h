#pragma once

#include "HAL/PlatformUserId.h"
#include "OnlineAsyncOperation.h"
#include "UserAuthentication.generated.h"

/** Logs a person in. The first login is at the platform's own service; the others find nothing more to log in to. */
UCLASS()
class UUserAuthentication : public UOnlineAsyncOperation
{
	GENERATED_BODY()

public:
	FPlatformUserId PlatformUser;

protected:
	void Run() override;
};
