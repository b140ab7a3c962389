#pragma once

#include "Subsystems/GameInstanceSubsystem.h"
#include "NetlaceSubsystem.generated.h"

class UCommonUserSubsystem;
class UNetlaceState;
class UOnlineAsyncOperation;

/** The door to the online integration of one game. */
UCLASS()
class NETLACE_API UNetlaceSubsystem : public UGameInstanceSubsystem
{
	GENERATED_BODY()

public:
	/** For tests: games that are made from now on have nothing of the online integration. */
	static bool bIsAbsent;
	bool ShouldCreateSubsystem(UObject* outer) const override { return !bIsAbsent; }
	void Initialize(FSubsystemCollectionBase& collection) override;

	UNetlaceState* GetNetlaceState() const { return State; }
	UCommonUserSubsystem* GetUserManager() const;

private:
	friend class UOnlineAsyncOperation;

	/** Operations live as long as they run, or the game. */
	void KeepAlive(UOnlineAsyncOperation* operation);
	void LetGo(UOnlineAsyncOperation* operation);

	UPROPERTY()
	TObjectPtr<UNetlaceState> State;
	UPROPERTY()
	TArray<TObjectPtr<UOnlineAsyncOperation>> Running;
};
