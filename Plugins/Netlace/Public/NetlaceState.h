#pragma once

#include "MVVMViewModelBase.h"
#include "UObject/SoftObjectPtr.h"
#include "NetlaceState.generated.h"

class UGameplayTagContainerViewModel;
class ULocalUserInfo;
class UOnlineBackend;
class USessionDefinition;
class USessionMigrationSequence;

/** State of the online integration of one game, for widgets and subsystems. */
UCLASS(Config = Game)
class NETLACE_API UNetlaceState : public UMVVMViewModelBase
{
	GENERATED_BODY()

public:
	UNetlaceState();

	/** Returns null if no user has been initialized. */
	ULocalUserInfo* GetFirstUserInfo() const;
	/** Service of this platform, or null. */
	UOnlineBackend* GetPlatformBackend() const { return PlatformBackend; }
	/** Sequence that is entering a session now, or null. Widgets can bind to it as the field "PendingSessionMigration". */
	USessionMigrationSequence* GetPendingSessionMigrationSequence() const { return PendingSessionMigration; }
	void SetPendingSessionMigrationSequence(USessionMigrationSequence* sequence)
	{
		UE_MVVM_SET_PROPERTY_VALUE(PendingSessionMigration, sequence);
	}

	/** Returns null if there is no definition with this name. */
	USessionDefinition* GetSessionDefinitionByName(FName name) const;
	void AddSessionDefinition(USessionDefinition* definition);
	/** The first definition in the configuration, or null. */
	USessionDefinition* GetDefaultSessionDefinition() const;
	/** Tags that tell what the platform can do. */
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
