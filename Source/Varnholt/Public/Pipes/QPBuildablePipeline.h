#pragma once

#include "Pipes/QPBuildablePipeBase.h"
#include "Pipes/QPFluidBox.h"
#include "Templates/SubclassOf.h"
#include "QPBuildablePipeline.generated.h"

class AQPBuildablePipelineFlowIndicator;
class UAkAudioEvent;
class UQPItemDescriptor;
class UQPPipeConnectionComponent;
class UQPSoundSplineComponent;

/** How much flows through a pipe and how full it is, in two bytes. */
USTRUCT()
struct VARNHOLT_API FQuantizedPipelineIndicatorData
{
	GENERATED_BODY()

	/** -1 to 1. */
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

/** The audio engine's name for a fluid. */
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
 * Its network moves the fluid. The pipe tells clients how much flows, shows it on a gauge where it runs straight, and sounds like it. What
 * is built onto a pipe cuts it in two, and joins the parts again when it goes.
 */
UCLASS()
class VARNHOLT_API AQPBuildablePipeline : public AQPBuildablePipeBase, public IQPFluidIntegrantInterface
{
	GENERATED_BODY()
public:
	AQPBuildablePipeline();
	/** Public: pipe builders let their pipes wait for it. */
	using AQPBuildable::ExecutePlayBuildEffects;

	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void Factory_Tick(float dt) override;
	void GetChildDismantleActors_Implementation(TArray<AActor*>& out_childDismantleActors) const override;
	void PreUpgrade_Implementation() override;
	/** The fluid goes on in the new pipe. */
	void Upgrade_Implementation(AActor* newActor) override;

	// Other pipes in the place of some (QPBuildablePipelineEditing.cpp). Server.

	/** The parts before and after the offset. What was in the pipe is lost. Empty when the offset does not lie on the pipe. */
	static TArray<AQPBuildablePipeline*> Split(
		AQPBuildablePipeline* pipeline, float offset, bool connectNewPipelines, AActor* instigator);
	/** Its gauge may stand where the actor does, or the gauge of that: it is on its way out. Before the pipe begins to play. */
	void AddIgnoredActorForIndicator(AActor* actor);
	/** Joins pipes of one kind that follow one another, with their fluid. Null when they do not, and nothing is changed. */
	static AQPBuildablePipeline* Merge(TArray<AQPBuildablePipeline*> pipelines, AActor* instigator);

	// Its fluid.

	FFluidBox* GetFluidBox() override { return &mFluidBox; }
	FPipeConnections GetPipeConnections() const override { return {GetPipeConnection0(), GetPipeConnection1()}; }
	UFUNCTION(BlueprintPure)
	UQPPipeConnectionComponent* GetPipeConnection0() const;
	UFUNCTION(BlueprintPure)
	UQPPipeConnectionComponent* GetPipeConnection1() const;
	/** Cubic metres a second. */
	UFUNCTION(BlueprintPure)
	float GetFlowLimit() const { return mFlowLimit; }
	UFUNCTION(BlueprintPure)
	float GetMaxContent() const { return mFluidBox.MaxContent; }
	UFUNCTION(BlueprintPure)
	TSubclassOf<UQPItemDescriptor> GetFluidDescriptor() const;

	// What everybody sees of it, a moment later. The flow is negative against the pipe's own direction.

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
	/** Moves shown values towards the present ones. */
	UFUNCTION(BlueprintPure)
	void SmoothValues(float& inout_flowPct, float& inout_contentPct, float dt) const;
	UFUNCTION(BlueprintPure)
	AQPBuildablePipelineFlowIndicator* GetFlowIndicator() const { return mFlowIndicator; }

	// The gauge has the pipe's colours.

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
	/** Straight, and free of other things. False when there is no such place. */
	bool FindBestIndicatorPlacement(FTransform& out_transform) const;
	bool IsFreeForIndicator(const FVector& from, const FVector& to) const;
	/** Adds the other's fluid, or a share of it, to its own. */
	void TakeFluidFrom(AQPBuildablePipeline* other, float share = 1);

	// How it sounds (QPBuildablePipelineSounds.cpp).

	UFUNCTION()
	void UpdateSounds();

	/** The gauge. Pipes up to that length have none. */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<AQPBuildablePipelineFlowIndicator> mFlowIndicatorClass;
	UPROPERTY(EditDefaultsOnly)
	float mFlowIndicatorMinimumPipeLength = 0;
	/** Degrees that the pipe may bend there. */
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
	/** The share of the flow limit from which on it rattles. */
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
	// As the sounds were last told.
	FString mCurrentFluid;
	float mLastContentForSound = 0;
	float mLastFlowForSound = 0;
	float mLastElapsedTime = 0;
	bool mIsRattling = false;
};
