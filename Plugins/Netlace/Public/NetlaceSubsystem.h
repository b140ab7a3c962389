#pragma once

#include "Subsystems/GameInstanceSubsystem.h"
#include "NetlaceSubsystem.generated.h"

class UCommonUserSubsystem;
class UNetlaceState;
class UOnlineAsyncOperation;

/** Entry point to the online integration of one game. */
UCLASS()
class NETLACE_API UNetlaceSubsystem : public UGameInstanceSubsystem
{
	GENERATED_BODY()

public:
	/** For tests: if true, new games have no online integration. */
	static bool bIsAbsent;
	bool ShouldCreateSubsystem(UObject* outer) const override { return !bIsAbsent; }
	void Initialize(FSubsystemCollectionBase& collection) override;

	UNetlaceState* GetNetlaceState() const { return State; }
	UCommonUserSubsystem* GetUserManager() const;

private:
	friend class UOnlineAsyncOperation;

	/** Prevents garbage collection of an operation until LetGo is called. */
	void KeepAlive(UOnlineAsyncOperation* operation);
	void LetGo(UOnlineAsyncOperation* operation);

	UPROPERTY()
	TObjectPtr<UNetlaceState> State;
	UPROPERTY()
	TArray<TObjectPtr<UOnlineAsyncOperation>> Running;
};
