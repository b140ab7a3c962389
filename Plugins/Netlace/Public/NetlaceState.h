#pragma once

#include "MVVMViewModelBase.h"
#include "UObject/SoftObjectPtr.h"
#include "NetlaceState.generated.h"

class UGameplayTagContainerViewModel;
class ULocalUserInfo;
class UOnlineBackend;
class USessionDefinition;
class USessionMigrationSequence;

/** What screens and services ask of the online integration of one game. */
UCLASS(Config = Game)
class NETLACE_API UNetlaceState : public UMVVMViewModelBase
{
	GENERATED_BODY()

public:
	UNetlaceState();

	/** Null before anybody was initialised. */
	ULocalUserInfo* GetFirstUserInfo() const;
	/** The service that this platform belongs to; null when there is none. */
	UOnlineBackend* GetPlatformBackend() const { return PlatformBackend; }
	/** The session that is being entered. Field "PendingSessionMigration". */
	USessionMigrationSequence* GetPendingSessionMigrationSequence() const { return PendingSessionMigration; }
	void SetPendingSessionMigrationSequence(USessionMigrationSequence* sequence)
	{
		UE_MVVM_SET_PROPERTY_VALUE(PendingSessionMigration, sequence);
	}

	/** Null when there is none of that name. */
	USessionDefinition* GetSessionDefinitionByName(FName name) const;
	void AddSessionDefinition(USessionDefinition* definition);
	/** The first that the configuration lists. */
	USessionDefinition* GetDefaultSessionDefinition() const;
	/** What the platform can do. */
	UGameplayTagContainerViewModel* GetTagContainer() const { return TagContainer; }

private:
	UPROPERTY()
	TObjectPtr<UOnlineBackend> PlatformBackend;
	UPROPERTY(FieldNotify)
	TObjectPtr<USessionMigrationSequence> PendingSessionMigration;
	UPROPERTY()
	TObjectPtr<UGameplayTagContainerViewModel> TagContainer;
	UPROPERTY(Config)
	TArray<TSoftObjectPtr<USessionDefinition>> SessionDefinitions;
};
