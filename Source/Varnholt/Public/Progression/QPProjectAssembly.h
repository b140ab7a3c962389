#pragma once

#include "Common/QPSaveInterface.h"
#include "GameFramework/Actor.h"
#include "QPProjectAssembly.generated.h"

class AQPBuildableSpaceElevator;
class UQPGamePhase;
class USkeletalMeshComponent;

/** A number that Blueprints store for the launch sequence, identified by a key. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FProjectAssemblyLaunchSequenceValue
{
	GENERATED_BODY()

	UPROPERTY(SaveGame, BlueprintReadWrite)
	uint8 Key = 0;
	UPROPERTY(SaveGame, BlueprintReadWrite)
	int32 Value = 0;
	UPROPERTY(SaveGame, BlueprintReadWrite)
	bool IsCompleted = false;
};

/** The structure that all players build towards. It hangs high above the space elevator and moves with it. A world has one. */
UCLASS()
class VARNHOLT_API AQPProjectAssembly : public AActor, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	AQPProjectAssembly();
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void Tick(float dt) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	bool ShouldSave_Implementation() const override { return true; }
	bool NeedTransform_Implementation() override { return true; }

	UFUNCTION(BlueprintCallable)
	void SetSpaceElevatorParent(AQPBuildableSpaceElevator* elevator) { mSpaceElevator = elevator; }
	/** Server only. Starts moving to the place above the elevator. */
	UFUNCTION(BlueprintNativeEvent, BlueprintCallable)
	void UpdatePosition();
	virtual void UpdatePosition_Implementation();
	UFUNCTION(BlueprintNativeEvent, BlueprintCallable)
	void OnTargetReached();
	virtual void OnTargetReached_Implementation();
	UFUNCTION(BlueprintNativeEvent, BlueprintCallable)
	void BeginMoveToTarget();
	virtual void BeginMoveToTarget_Implementation();
	UFUNCTION(BlueprintNativeEvent)
	void OnGamePhaseChanged(UQPGamePhase* currentGamePhase);
	virtual void OnGamePhaseChanged_Implementation(UQPGamePhase* currentGamePhase) {}

	UFUNCTION(BlueprintPure)
	bool IsPlayingLaunchSequence() const { return mIsPlayingLaunchSequence; }
	UFUNCTION(BlueprintCallable)
	void SetIsPlayingLaunchSequence(bool isPlaying) { mIsPlayingLaunchSequence = isPlaying; }

protected:
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TObjectPtr<USkeletalMeshComponent> mMainSkeletalMeshComponent;
	UPROPERTY(SaveGame, BlueprintReadOnly)
	TObjectPtr<AQPBuildableSpaceElevator> mSpaceElevator;
	UPROPERTY(EditDefaultsOnly)
	float mMovementSpeed = 6000.f;
	/** Z coordinate in the world, not the height above the ground. */
	UPROPERTY(EditDefaultsOnly)
	float mProjectAssemblyHeight = 2350000.f;
	/** Progress of the construction in each phase. Only Blueprints read these numbers, and define what they mean. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TMap<TSubclassOf<UQPGamePhase>, int32> mGamePhaseMap;

private:
	FVector GetPlaceAboveElevator() const;
	/** Called when the client's copy has arrived and when the server's has, whichever comes first. Tells content only once. */
	void ArriveOnClient();
	UFUNCTION()
	void OnRep_IsMovingToTarget();

	UPROPERTY(ReplicatedUsing = OnRep_IsMovingToTarget)
	bool mIsMovingToTarget = false;
	/** On a bad connection, clients may receive a new target only after the server's copy has arrived there. */
	UPROPERTY(ReplicatedUsing = OnRep_IsMovingToTarget)
	FVector mTargetLocation = FVector::ZeroVector;
	bool mIsPlayingLaunchSequence = false;
};
