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
 * An event that happens at its location from time to time. Its behaviors define what happens.
 *
 * The server starts the event, and it plays on the server and all clients. Clients that join later play it, too.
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
	/** True if the event is never started at random. */
	bool IsManual() const { return mIsManual; }

	// Server only

	UFUNCTION(BlueprintCallable)
	void StartEvent() { SetState(EWorldEventState::WES_Active); }
	/** The event continues until this function is called, usually by one of the event's behaviors. */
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
