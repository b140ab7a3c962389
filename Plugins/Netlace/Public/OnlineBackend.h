#pragma once

#include "CoreMinimal.h"
#include "Online/CoreOnline.h"
#include "UObject/Object.h"
#include "OnlineBackend.generated.h"

/** A service that users log in to. */
UCLASS()
class NETLACE_API UOnlineBackend : public UObject
{
	GENERATED_BODY()

public:
	/** Part of the keys under which accounts are stored. */
	FString GetBackendName() const { return BackendName; }
	UE::Online::EOnlineServices GetOnlineServicesType() const { return Services; }

	void SetUp(const FString& name, UE::Online::EOnlineServices services)
	{
		BackendName = name;
		Services = services;
	}

private:
	FString BackendName = TEXT("Null");
	UE::Online::EOnlineServices Services = UE::Online::EOnlineServices::Null;
};
