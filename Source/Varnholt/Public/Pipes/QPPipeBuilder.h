#pragma once

#include "Engine/HitResult.h"
#include "Vehicles/QPVehicle.h"
#include "QPPipeBuilder.generated.h"

class AQPBuildablePipelineSupport;
class AQPPipeBuilderTrail;
class AQPPipelineSupportHologram;
class AQPSplineHologram;
class UCurveFloat;

/** Recipes of a pipe and its support. */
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
 * A vehicle that builds pipes. When the driver selects a location, the server builds a pipe to this location, and the vehicle moves there.
 *
 * The driver's computer sends the location to the server. Both move the vehicle in the same way. All other computers receive its location
 * from the server. The Blueprint class binds the commands to keys.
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

	// Commands of the driver. Can be called on the driver's computer or on the server.

	/** Prepares for building, and builds the first support. */
	UFUNCTION(BlueprintCallable)
	void SetupSplineAndSupport();
	/** Builds a pipe to the location at which the driver aims, and moves there. Does nothing if the vehicle is not ready. */
	UFUNCTION(BlueprintCallable)
	void OnPrimaryFirePressed();
	/** Moves to the location at which the driver aims, but builds nothing. Afterwards the vehicle is no longer ready to build. */
	UFUNCTION(BlueprintCallable)
	void OnSecondaryFirePressed();
	/** Selects the recipes of pipe and support for the next SetupSplineAndSupport call. The index wraps around at both ends. */
	UFUNCTION(BlueprintCallable)
	void SetRecipeFromIndex(int32 index);
	UFUNCTION(BlueprintPure)
	int32 GetRecipeIndex() const { return mRecipeIndex; }
	bool IsReadyToBuild() const { return mIsReadyToBuild; }

	// Holograms, server only

	/** Spawns the previews of the pipe and its support, unless they exist. */
	UFUNCTION(BlueprintCallable)
	void SpawnHolograms();
	UFUNCTION(BlueprintCallable)
	void ClearSplineAndSupport();
	UFUNCTION(BlueprintCallable)
	void SetHologramsActive(bool active);

	UFUNCTION(BlueprintPure)
	AQPPipeBuilderTrail* GetTrail() const { return mTrail; }
	/** Component that marks where the pipe ends, behind the vehicle. */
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
	/** Distance between this vehicle and the end of the pipe that it builds, in cm. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mTrailDistance = 500.f;
	/** In seconds. */
	UPROPERTY(EditDefaultsOnly)
	float mMoveTime = 3.f;
	/** Height above the straight line from start to target, in cm. The input is the progress from 0 to 1. */
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UCurveFloat> mHeightCurve;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<AQPPipeBuilderTrail> mTrailClass;
	UPROPERTY(EditDefaultsOnly)
	TArray<FSplineSupportPair> mSplineAndSupportData;

private:
	void UpdateAim();
	void PlaceHolograms();
	/** Builds the support where its hologram stands. */
	void BuildSupport();
	void BuildSegment();
	/** Starts the next pipe at a location on a building. */
	void StartSegment(AActor* building, const FVector& place);

	void TurnToAim();
	void StartTravel();
	void TickMove(float deltaSeconds);

	UPROPERTY()
	TObjectPtr<AQPSplineHologram> mSplineHologram;
	UPROPERTY()
	TObjectPtr<AQPPipelineSupportHologram> mSupportHologram;
	/** Support that was built last. */
	UPROPERTY()
	TObjectPtr<AQPBuildablePipelineSupport> mInternalSplineSupport;
	UPROPERTY(Replicated)
	TObjectPtr<AQPPipeBuilderTrail> mTrail;
	UPROPERTY(Replicated)
	bool mIsReadyToBuild = false;
	int32 mRecipeIndex = 0;
	/** What the driver aims at: the result of the latest trace. */
	FHitResult mHitResult;

	bool mIsMoving = false;
	/** From 0 to 1. */
	float mMoveProgress = 0.f;
	FVector mMoveStartLocation = FVector::ZeroVector;
	FVector mMoveTargetLocation = FVector::ZeroVector;
};
