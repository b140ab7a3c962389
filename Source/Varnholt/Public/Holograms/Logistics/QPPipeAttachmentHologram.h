#pragma once

#include "Holograms/QPFactoryHologram.h"
#include "QPPipeAttachmentHologram.generated.h"

class AQPBuildablePipeBase;
class UInterface;

UENUM(BlueprintType)
enum class EPipeAttachmentBuildStep : uint8
{
	PABS_PlacementAndDirection,
	PABS_AdjustRotation
};

/**
 * The preview of what sits in a pipe or a tube: in the middle of one, at an open end, or in its place on a floor or wall before the pipes
 * come. In a pipe, the player may turn it around the pipe in a step of its own.
 */
UCLASS(Abstract)
class VARNHOLT_API AQPPipeAttachmentHologram : public AQPFactoryHologram
{
	GENERATED_BODY()
public:
	AQPPipeAttachmentHologram();

	void BeginPlay() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	bool IsValidHitResult(const FHitResult& hitResult) const override;
	bool TrySnapToActor(const FHitResult& hitResult) override;
	void SetHologramLocationAndRotation(const FHitResult& hitResult) override;
	bool DoMultiStepPlacement(bool isInputFromARelease) override;
	/** Also goes on to its next connection. */
	void ScrollRotate(int32 delta, int32 step) override;
	float GetHologramHoverHeight() const override { return 175.f; }
	int32 GetRotationStep() const override;
	bool CanNudgeHologram() const override;
	bool ShouldActorBeConsideredForGuidelines(const AActor* actor) const override;
	/** The free end of a pipe, or of what takes this, that it will join. Others may touch it as well. */
	const UQPPipeConnectionComponentBase* GetSnappedConnection() const { return mSnappedConnectionComponent; }

protected:
	void GetIgnoredClearanceActors(TArray<AActor*>& ignoredActors) const override;
	bool AreMessageMembersSound() const override;
	bool ScrollPart(int32 degrees) override;
	void CheckValidPlacement() override;

	/** Forgets what it sat in. */
	void ResetSnapping();
	void SnapToPipe(AQPBuildablePipeBase* pipe, const FHitResult& hitResult);
	/** Along a pipe, turned as the player scrolled. */
	FQuat MakeRotationInPipe(const FVector& direction, const FVector& up) const;
	/** Of the built one or the preview; null for a name that none has. */
	static UQPPipeConnectionComponentBase* FindConnection(const AActor* attachment, FName name);
	/** The built one's connection that takes the place of the preview's snapped one. */
	UQPPipeConnectionComponentBase* FindSnappingConnection(const AActor* built) const;

	/** With these its buildings sit in a pipe. */
	static const FName mConnection0;
	static const FName mConnection1;

	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<AQPBuildablePipeBase> mBasePipeClass;
	/** Buildings with it offer their connections. */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UInterface> mPipeAttachmentInterfaceClass;
	/** A pipe may not turn that much, in degrees, within that distance to either side. */
	UPROPERTY(EditDefaultsOnly)
	float mMaxValidTurnAngle = 3.f;
	UPROPERTY(EditDefaultsOnly)
	float mMaxValidTurnOffset = 140.f;
	/** Around which the player turns it: 1 tips it over, 2 rolls it around the pipe, 3 makes it face another way. */
	UPROPERTY(EditDefaultsOnly)
	uint8 mRotationAxis = 3;
	UPROPERTY(EditDefaultsOnly)
	bool mIncrementSnappedConnectionOnScroll = true;
	/** To the side, and up. */
	UPROPERTY(EditDefaultsOnly)
	FVector2D mWallSnapOffset = FVector2D(0, 75);
	UPROPERTY(EditDefaultsOnly)
	bool mHasPipeRotationBuildStep = true;

	UPROPERTY()
	EPipeAttachmentBuildStep mBuildStep = EPipeAttachmentBuildStep::PABS_PlacementAndDirection;
	/** The pipe in which it sits, and where. */
	UPROPERTY(Replicated, CustomSerialization)
	TObjectPtr<AQPBuildablePipeBase> mSnappedPipe;
	UPROPERTY(Replicated, CustomSerialization)
	float mSnappedPipeOffset = 0.f;
	/** The other building's connection that it is joined to, and which of its own that takes. */
	UPROPERTY(Replicated, CustomSerialization)
	TObjectPtr<UQPPipeConnectionComponentBase> mSnappedConnectionComponent;
	UPROPERTY(Replicated, CustomSerialization)
	int32 mSnapConnectionIndex = 0;
	UPROPERTY()
	TArray<TObjectPtr<UQPPipeConnectionComponentBase>> mPipeConnectionComponents;

private:
	/** The nearest end there that its present connection fits onto. */
	UQPPipeConnectionComponentBase* FindEnd(const FVector& location, float radius) const;
	bool SnapToBuilding(const FHitResult& hitResult);
	void SnapToWallAt(AQPBuildableWall* wall, const FHitResult& hitResult);
	void SnapToFoundationAt(AQPBuildableFoundation* foundation, const FHitResult& hitResult);
	/** Puts its present connection there. */
	void PlaceConnection(const FVector& location, const FQuat& rotation);

	/** What was up before it is turned around the pipe. */
	FVector mRotationStepUpVector = FVector::UpVector;
	/** How far the player has turned it around the pipe since. */
	int32 mRoll = 0;
};
