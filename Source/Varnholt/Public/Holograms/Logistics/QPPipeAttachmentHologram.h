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

/** Preview of an attachment for pipes or tubes. Can be placed in a pipe, at its free end, or on a floor or wall. */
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
	/** Rotates the preview. If mIncrementSnappedConnectionOnScroll is true, also selects the preview's next connection for snapping. */
	void ScrollRotate(int32 delta, int32 step) override;
	float GetHologramHoverHeight() const override { return 175.f; }
	int32 GetRotationStep() const override;
	bool CanNudgeHologram() const override;
	bool ShouldActorBeConsideredForGuidelines(const AActor* actor) const override;
	/** Free end of a pipe or attachment to which the building will be connected, or null */
	const UQPPipeConnectionComponentBase* GetSnappedConnection() const { return mSnappedConnectionComponent; }

protected:
	void GetIgnoredClearanceActors(TArray<AActor*>& ignoredActors) const override;
	bool AreMessageMembersSound() const override;
	bool ScrollPart(int32 degrees) override;
	void CheckValidPlacement() override;

	void ResetSnapping();
	void SnapToPipe(AQPBuildablePipeBase* pipe, const FHitResult& hitResult);
	/** Returns the rotation that aligns the attachment with the pipe, including the rotation that the player has chosen. */
	FQuat MakeRotationInPipe(const FVector& direction, const FVector& up) const;
	/** Returns the connection with this name on a building or preview. Null if there is none. */
	static UQPPipeConnectionComponentBase* FindConnection(const AActor* attachment, FName name);
	/** Returns the connection of the new building that corresponds to the snapped connection of the preview. */
	UQPPipeConnectionComponentBase* FindSnappingConnection(const AActor* built) const;

	/** Names of the attachment's connections that are used when it is placed in the middle of a pipe */
	static const FName mConnection0;
	static const FName mConnection1;

	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<AQPBuildablePipeBase> mBasePipeClass;
	/** Interface that a building must implement so that the preview can snap to its connections */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UInterface> mPipeAttachmentInterfaceClass;
	/** Maximum bend of the pipe at the attachment, in degrees. Measured mMaxValidTurnOffset cm before and behind the attachment. */
	UPROPERTY(EditDefaultsOnly)
	float mMaxValidTurnAngle = 3.f;
	UPROPERTY(EditDefaultsOnly)
	float mMaxValidTurnOffset = 140.f;
	/** Rotation that the player can change: 1 is the pitch, 2 the roll, and 3 the yaw of the attachment. */
	UPROPERTY(EditDefaultsOnly)
	uint8 mRotationAxis = 3;
	UPROPERTY(EditDefaultsOnly)
	bool mIncrementSnappedConnectionOnScroll = true;
	/** Distance of the preview from the player's aim on a wall, in cm: X to the side, Y up. */
	UPROPERTY(EditDefaultsOnly)
	FVector2D mWallSnapOffset = FVector2D(0, 75);
	UPROPERTY(EditDefaultsOnly)
	bool mHasPipeRotationBuildStep = true;

	UPROPERTY()
	EPipeAttachmentBuildStep mBuildStep = EPipeAttachmentBuildStep::PABS_PlacementAndDirection;
	UPROPERTY(Replicated, CustomSerialization)
	TObjectPtr<AQPBuildablePipeBase> mSnappedPipe;
	/** Distance between the first point of mSnappedPipe and the preview, along the pipe, in cm */
	UPROPERTY(Replicated, CustomSerialization)
	float mSnappedPipeOffset = 0.f;
	/** Connection of another building to which the preview is snapped */
	UPROPERTY(Replicated, CustomSerialization)
	TObjectPtr<UQPPipeConnectionComponentBase> mSnappedConnectionComponent;
	/** Index of the preview's own connection that will be connected to mSnappedConnectionComponent */
	UPROPERTY(Replicated, CustomSerialization)
	int32 mSnapConnectionIndex = 0;
	UPROPERTY()
	TArray<TObjectPtr<UQPPipeConnectionComponentBase>> mPipeConnectionComponents;

private:
	/** Returns true if the player still aims at the attachment that was just built. Prevents a second one after a double click. */
	bool IsClickedAgain(const FHitResult& hitResult) const;
	/** Returns the nearest connection within the radius that is compatible with the selected connection of the preview. */
	UQPPipeConnectionComponentBase* FindEnd(const FVector& location, float radius) const;
	bool SnapToBuilding(const FHitResult& hitResult);
	void SnapToWallAt(AQPBuildableWall* wall, const FHitResult& hitResult);
	void SnapToFoundationAt(AQPBuildableFoundation* foundation, const FHitResult& hitResult);
	/** Returns true if the preview is inside the pipe, at this distance from the pipe's first point. */
	bool IsInside(const AQPBuildablePipeBase* pipe, float offset) const;
	/** Snaps to the new pipe if another player has replaced or cut mSnappedPipe since this player clicked there. */
	void FindNewPipe();
	/** Places the preview so that its selected connection is at `location`. */
	void PlaceConnection(const FVector& location, const FQuat& rotation);

	/** Line along which the player aimed when the preview was created. Used by IsClickedAgain. */
	FVector mFirstAimStart = FVector::ZeroVector;
	FVector mFirstAimEnd = FVector::ZeroVector;
	/** Up vector that the attachment had before the player rotated it around the pipe */
	FVector mRotationStepUpVector = FVector::UpVector;
	/** Angle by which the player has rotated the attachment around the pipe, in degrees */
	int32 mRoll = 0;
};
