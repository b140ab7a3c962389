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
