#pragma once

#include "GameFramework/Actor.h"
#include "QPWorldEventActor.generated.h"

class UQPWorldEventBehavior;

UENUM(BlueprintType)
enum class EWorldEventState : uint8
{
	WES_Inactive,
	WES_Active,
};

/**
 * Something that happens at its place now and then. Maps place it, and its behaviours say what happens.
 *
 * The server starts it; all machines act it out, also those that come in the middle of it.
 */
UCLASS(Blueprintable)
class VARNHOLT_API AQPWorldEventActor : public AActor
{
	GENERATED_BODY()
public:
	AQPWorldEventActor();
	void BeginPlay() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	UFUNCTION(BlueprintPure)
	EWorldEventState GetState() const { return mState; }
	/** It never begins by chance. */
	bool IsManual() const { return mIsManual; }

	// Server.

	UFUNCTION(BlueprintCallable)
	void StartEvent() { SetState(EWorldEventState::WES_Active); }
	/** It goes on until somebody calls this, as a rule a behaviour. */
	UFUNCTION(BlueprintCallable)
	void EndEvent() { SetState(EWorldEventState::WES_Inactive); }

private:
	void SetState(EWorldEventState state);
	UFUNCTION()
	void OnRep_State();

	UPROPERTY(EditAnywhere, Instanced)
	TArray<TObjectPtr<UQPWorldEventBehavior>> mBehaviors;
	UPROPERTY(EditAnywhere)
	bool mIsManual = false;
	UPROPERTY(ReplicatedUsing = OnRep_State)
	EWorldEventState mState = EWorldEventState::WES_Inactive;
};
