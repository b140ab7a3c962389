#pragma once

#include "Pipes/QPBuildablePipeBase.h"
#include "Pipes/QPFluidBox.h"
#include "Templates/SubclassOf.h"
#include "QPBuildablePipeline.generated.h"

class AQPBuildablePipelineFlowIndicator;
class UAkAudioEvent;
class UQPItemDescriptor;
class UQPPipeConnectionComponent;
class UQPPipelineFlowIndicatorComponent;
class UQPSoundSplineComponent;

/** Flow and fill level of a pipe, in one byte each */
USTRUCT()
struct VARNHOLT_API FQuantizedPipelineIndicatorData
{
	GENERATED_BODY()

	/** From -1 to 1. */
	void SetFlowPct(float flow) { PackedFlow = int8(FMath::RoundToInt(FMath::Clamp(flow, -1.f, 1.f) * 127)); }
	float GetFlowPct() const { return float(PackedFlow) / 127; }
	void SetContentPct(float content) { PackedContent = uint8(FMath::RoundToInt(FMath::Clamp(content, 0.f, 1.f) * 255)); }
	float GetContentPct() const { return float(PackedContent) / 255; }
	bool operator==(const FQuantizedPipelineIndicatorData&) const = default;

	UPROPERTY()
	int8 PackedFlow = 0;
	UPROPERTY()
	uint8 PackedContent = 0;
};

/** Maps the name of a fluid to its name in the audio engine. */
USTRUCT()
struct VARNHOLT_API FStringPair
{
	GENERATED_BODY()

	UPROPERTY(EditDefaultsOnly)
	FString WwiseSafeName;
	UPROPERTY(EditDefaultsOnly)
	FString ActualName;
};

/**
 * A pipe that carries fluid.
 *
 * Its network moves the fluid. The pipe replicates the flow to clients, and shows it on a gauge. A building on a pipe splits the pipe. When
 * the building is dismantled, the parts are merged again.
 */
UCLASS()
class VARNHOLT_API AQPBuildablePipeline : public AQPBuildablePipeBase, public IQPFluidIntegrantInterface
{
	GENERATED_BODY()
public:
	AQPBuildablePipeline();
	/** Public, because AQPPipeBuilderTrail plays the build effects of several pipes one after the other. */
	using AQPBuildable::ExecutePlayBuildEffects;

	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void Factory_Tick(float dt) override;
	void GetChildDismantleActors_Implementation(TArray<AActor*>& out_childDismantleActors) const override;
	void PreUpgrade_Implementation() override;
	/** Moves the fluid to the new pipe. */
	void Upgrade_Implementation(AActor* newActor) override;

	// Splitting and merging (QPBuildablePipelineEditing.cpp), server only

	/** Cuts the pipe at `offset`, and returns both parts with their share of the fluid. Empty if the offset is not on the pipe. */
	static TArray<AQPBuildablePipeline*> Split(
		AQPBuildablePipeline* pipeline, float offset, bool connectNewPipelines, AActor* instigator);
	/** Allows the flow gauge to be placed where `actor` stands, because `actor` will be removed. Has to be called before BeginPlay. */
	void AddIgnoredActorForIndicator(AActor* actor);
	/** Merges consecutive pipes of the same class, with their fluid. Returns null and changes nothing if they cannot be merged. */
	static AQPBuildablePipeline* Merge(TArray<AQPBuildablePipeline*> pipelines, AActor* instigator);

	// Fluid

	FFluidBox* GetFluidBox() override { return &mFluidBox; }
	FPipeConnections GetPipeConnections() const override { return {GetPipeConnection0(), GetPipeConnection1()}; }
	UFUNCTION(BlueprintPure)
	UQPPipeConnectionComponent* GetPipeConnection0() const;
	UFUNCTION(BlueprintPure)
	UQPPipeConnectionComponent* GetPipeConnection1() const;
	/** In cubic meters per second. */
	UFUNCTION(BlueprintPure)
	float GetFlowLimit() const { return mFlowLimit; }
	UFUNCTION(BlueprintPure)
	float GetMaxContent() const { return mFluidBox.MaxContent; }
	UFUNCTION(BlueprintPure)
	TSubclassOf<UQPItemDescriptor> GetFluidDescriptor() const;

	// Replicated flow and content of the pipe. The flow is negative if it runs toward the first end

	UFUNCTION(BlueprintPure)
	float GetIndicatorFlowPct() const { return mIndicatorData.GetFlowPct(); }
	UFUNCTION(BlueprintPure)
	float GetIndicatorFlow() const { return GetIndicatorFlowPct() * mFlowLimit; }
	UFUNCTION(BlueprintPure)
	float GetIndicatorContentPct() const { return mIndicatorData.GetContentPct(); }
	UFUNCTION(BlueprintPure)
	float GetIndicatorContent() const { return GetIndicatorContentPct() * mFluidBox.MaxContent; }
	UFUNCTION(BlueprintPure)
	void GetRawValues(float& out_flowPct, float& out_contentPct) const;
	/** Moves displayed values towards the current ones. */
	UFUNCTION(BlueprintPure)
	void SmoothValues(float& inout_flowPct, float& inout_contentPct, float dt) const;
	UFUNCTION(BlueprintPure)
	AQPBuildablePipelineFlowIndicator* GetFlowIndicator() const { return mFlowIndicator; }
	/** Always null, because the flow gauge is an actor. Exists for scripts that call it. */
	UFUNCTION(BlueprintPure)
	UQPPipelineFlowIndicatorComponent* GetFlowIndicatorComponent() const { return nullptr; }

	// Customization, which also applies to the flow gauge

	void SetCustomizationData_Native(const FFactoryCustomizationData& customizationData, bool fullOverride) override;
	void ApplyCustomizationData_Native(const FFactoryCustomizationData& customizationData) override;
	void StartIsAimedAtForColor_Implementation(AQPCharacterPlayer* byCharacter, bool isValid) override;
	void StopIsAimedAtForColor_Implementation(AQPCharacterPlayer* byCharacter) override;

	TSubclassOf<UQPPipeConnectionComponentBase> GetConnectionType_Implementation() override;
	void GainedSignificance_Implementation() override;
	void LostSignificance_Implementation() override;
	float GetSignificanceRange() override;

protected:
	UPROPERTY(EditDefaultsOnly)
	float mRadius = 65;
	UPROPERTY(EditDefaultsOnly)
	float mFlowLimit = FFluidBox::DEFAULT_FLOW_LIMIT;

private:
	void SetUpFluidBox();
	void SetUpFlowIndicator();
	/** Finds a straight, free section of the pipe for the gauge. Returns false if there is none. */
	bool FindBestIndicatorPlacement(FTransform& out_transform) const;
	bool IsFreeForIndicator(const FVector& from, const FVector& to) const;
	/** Moves the fluid of the other pipe, or a share of it, into this one. */
	void TakeFluidFrom(AQPBuildablePipeline* other, float share = 1);

	// Sounds (QPBuildablePipelineSounds.cpp)

	UFUNCTION()
	void UpdateSounds();

	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<AQPBuildablePipelineFlowIndicator> mFlowIndicatorClass;
	/** In cm. */
	UPROPERTY(EditDefaultsOnly)
	float mFlowIndicatorMinimumPipeLength = 0;
	/** Maximum bend of the pipe at the gauge, in degrees. */
	UPROPERTY(EditDefaultsOnly)
	float mMaxIndicatorTurnAngle = 3;
	UPROPERTY(SaveGame, Replicated)
	TObjectPtr<AQPBuildablePipelineFlowIndicator> mFlowIndicator;
	TArray<TWeakObjectPtr<AActor>> mIgnoreActorsForIndicator;

	UPROPERTY(SaveGame)
	FFluidBox mFluidBox;
	UPROPERTY(Replicated)
	FQuantizedPipelineIndicatorData mIndicatorData;

	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UAkAudioEvent> mSplineAudioEvent;
	UPROPERTY(EditDefaultsOnly)
	float mSoundSplineComponentEmitterInterval = 200;
	UPROPERTY(EditDefaultsOnly)
	TArray<FStringPair> mFluidNames;
	UPROPERTY(EditDefaultsOnly)
	float mLastFlowForSoundUpdateThreshold = 0;
	/** Fraction of the flow limit above which the pipe rattles. */
	UPROPERTY(EditDefaultsOnly)
	float mRattleLimit = 0.5f;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UAkAudioEvent> mStartRattleSoundEvent;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UAkAudioEvent> mStopRattleSoundEvent;
	UPROPERTY(EditDefaultsOnly)
	float mUpdateSoundsTimerInterval = 0.0625f;
	UPROPERTY(Transient, BlueprintReadOnly)
	TObjectPtr<UQPSoundSplineComponent> mSoundSplineComponent;
	FTimerHandle mUpdateSoundsHandle;
	// Values that were last passed to the sounds
	FString mCurrentFluid;
	float mLastContentForSound = 0;
	float mLastFlowForSound = 0;
	float mLastElapsedTime = 0;
	bool mIsRattling = false;
};
