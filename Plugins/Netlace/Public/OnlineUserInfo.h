#pragma once

#include "CoreMinimal.h"
#include "Online/CoreOnline.h"
#include "UObject/Object.h"
#include "OnlineUserInfo.generated.h"

class UGameplayTagContainerViewModel;
class UOnlineBackend;

/** A user's account at one service. */
UCLASS()
class NETLACE_API UOnlineUserBackendLink : public UObject
{
	GENERATED_BODY()

public:
	UE::Online::FAccountId GetAccountId() const { return AccountId; }
	UOnlineBackend* GetOnlineBackend() const { return Backend; }
	FString GetNickname() const { return Nickname; }

private:
	friend class ULocalUserInfo;

	UE::Online::FAccountId AccountId;
	UPROPERTY()
	TObjectPtr<UOnlineBackend> Backend;
	FString Nickname;
};

/** A user with all known accounts. */
UCLASS()
class NETLACE_API UOnlineUserInfo : public UObject
{
	GENERATED_BODY()

public:
	UOnlineUserInfo();

	/** Appends all accounts. */
	void GetUserBackendLinks(TArray<UOnlineUserBackendLink*>& outLinks) const;
	/** Returns null if there is no account at this service. */
	UOnlineUserBackendLink* GetBackendLink(const UOnlineBackend* backend) const;
	UGameplayTagContainerViewModel* GetTagContainer() const { return TagContainer; }

private:
	friend class ULocalUserInfo;

	UPROPERTY()
	TArray<TObjectPtr<UOnlineUserBackendLink>> BackendLinks;
	UPROPERTY()
	TObjectPtr<UGameplayTagContainerViewModel> TagContainer;
};
