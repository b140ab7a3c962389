#pragma once

#include "Engine/HitResult.h"
#include "Vehicles/QPVehicle.h"
#include "QPPipeBuilder.generated.h"

class AQPBuildablePipelineSupport;
class AQPPipeBuilderTrail;
class AQPPipelineSupportHologram;
class AQPSplineHologram;
class UCurveFloat;

/** A kind of pipe, and what holds it up. */
USTRUCT()
struct FSplineSupportPair
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere)
	TSubclassOf<UQPRecipe> SplineSupportRecipeClass;
	UPROPERTY(EditAnywhere)
	TSubclassOf<UQPRecipe> SplineRecipeClass;
};

/**
 * A vehicle that lays a pipe behind itself: the driver aims at a place, the pipe is built as far as there, and the vehicle follows.
 *
 * The server has the previews and builds. The driver's machine tells it where the driver aims, and moves the vehicle just as the server
 * does; all others see it where the server has it. Content binds the commands to keys.
 */
UCLASS()
class VARNHOLT_API AQPPipeBuilder : public AQPVehicle
{
	GENERATED_BODY()
public:
	AQPPipeBuilder();
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void Tick(float deltaSeconds) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void Dismantle_Implementation() override;
	bool HasMapMark() const override { return false; }

	// Commands, on the driver's machine or on the server.

	/** Makes ready to build. The first support stands at once. */
	UFUNCTION(BlueprintCallable)
	void SetupSplineAndSupport();
	/** Builds as far as the driver aims, and goes there. Nothing while it is not ready. */
	UFUNCTION(BlueprintCallable)
	void OnPrimaryFirePressed();
	/** Goes there without building, and is not ready any more. */
	UFUNCTION(BlueprintCallable)
	void OnSecondaryFirePressed();
	/** What it builds once it makes ready anew. Behind the last pair comes the first, and before the first the last. */
	UFUNCTION(BlueprintCallable)
	void SetRecipeFromIndex(int32 index);
	UFUNCTION(BlueprintPure)
	int32 GetRecipeIndex() const { return mRecipeIndex; }
	bool IsReadyToBuild() const { return mIsReadyToBuild; }

	// Server: the previews.

	/** Those that are missing. */
	UFUNCTION(BlueprintCallable)
	void SpawnHolograms();
	UFUNCTION(BlueprintCallable)
	void ClearSplineAndSupport();
	UFUNCTION(BlueprintCallable)
	void SetHologramsActive(bool active);

	UFUNCTION(BlueprintPure)
	AQPPipeBuilderTrail* GetTrail() const { return mTrail; }
	/** Where the pipe ends, behind the vehicle. */
	UFUNCTION(BlueprintPure)
	USceneComponent* GetPipeSupportLocation() const { return mPipeSupportLocation; }

protected:
	UFUNCTION(Server, Reliable)
	void Server_SetupSplineAndSupport();
	UFUNCTION(Server, Reliable)
	void Server_PrimaryFire();
	UFUNCTION(Server, Reliable)
	void Server_SecondaryFire();
	UFUNCTION(Server, Reliable)
	void Server_SetRecipeFromIndex(int32 index);
	UFUNCTION(Server, Reliable)
	void Server_UpdateHitResult(const FHitResult& hitResult);

	UPROPERTY(VisibleAnywhere)
	TObjectPtr<USceneComponent> mPipeSupportLocation;
	/** From there to the vehicle. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mTrailDistance = 500.f;
	/** Seconds. */
	UPROPERTY(EditDefaultsOnly)
	float mMoveTime = 3.f;
	/** How much higher than the straight way it goes, from 0 at the start to 1 at the end. */
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UCurveFloat> mHeightCurve;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<AQPPipeBuilderTrail> mTrailClass;
	UPROPERTY(EditDefaultsOnly)
	TArray<FSplineSupportPair> mSplineAndSupportData;

private:
	void UpdateAim();
	void PlaceHolograms();
	/** Where its preview is. */
	void BuildSupport();
	void BuildSegment();
	/** The next pipe goes on from that place of that building. */
	void StartSegment(AActor* building, const FVector& place);

	void StartTravel();
	void TickMove(float deltaSeconds);

	UPROPERTY()
	TObjectPtr<AQPSplineHologram> mSplineHologram;
	UPROPERTY()
	TObjectPtr<AQPPipelineSupportHologram> mSupportHologram;
	/** The last one that it built. */
	UPROPERTY()
	TObjectPtr<AQPBuildablePipelineSupport> mInternalSplineSupport;
	UPROPERTY(Replicated)
	TObjectPtr<AQPPipeBuilderTrail> mTrail;
	UPROPERTY(Replicated)
	bool mIsReadyToBuild = false;
	int32 mRecipeIndex = 0;
	/** The last thing that the driver aimed at. */
	FHitResult mHitResult;

	bool mIsMoving = false;
	/** From 0 to 1. */
	float mMoveProgress = 0.f;
	FVector mMoveStartLocation = FVector::ZeroVector;
	FVector mMoveTargetLocation = FVector::ZeroVector;
};
