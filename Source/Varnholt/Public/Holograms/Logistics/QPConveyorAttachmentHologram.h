#pragma once

#include "Holograms/QPFactoryHologram.h"
#include "QPConveyorAttachmentHologram.generated.h"

class AQPBuildableConveyorAttachment;
class AQPBuildableConveyorBelt;

/**
 * Preview of a splitter or merger. It can be placed in the middle of a belt, which it splits, at the end of a belt, or on another
 * attachment.
 */
UCLASS()
class VARNHOLT_API AQPConveyorAttachmentHologram : public AQPFactoryHologram
{
	GENERATED_BODY()
public:
	AQPConveyorAttachmentHologram();

	void BeginPlay() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	bool IsValidHitResult(const FHitResult& hitResult) const override;
	void PreHologramPlacement(const FHitResult& hitResult) override;
	bool TryUpgrade(const FHitResult& hitResult) override;
	/** Snaps into the middle of a belt, or onto another attachment. */
	bool TrySnapToActor(const FHitResult& hitResult) override;
	/** Snaps to the free end of a conveyor, or places the preview freely. */
	void SetHologramLocationAndRotation(const FHitResult& hitResult) override;
	AActor* GetUpgradedActor() const override;
	/** Returns true if the preview can replace `attachment`. Both need the same number of connections, but must be of different classes. */
	bool CanTakePlaceOf(const AActor* attachment) const;
	/** Free end of a conveyor to which the building will be connected, or null */
	const UQPFactoryConnectionComponent* GetSnappedConnection() const { return mSnappedConnection; }
	float GetHologramHoverHeight() const override { return 100.f; }
	int32 GetRotationStep() const override;
	bool CanNudgeHologram() const override;
	bool ShouldActorBeConsideredForGuidelines(const AActor* actor) const override;
	void PostConstructMessageDeserialization() override;

protected:
	void GetIgnoredClearanceActors(TArray<AActor*>& ignoredActors) const override;
	void CheckValidPlacement() override;
	void CheckValidFloor() override;
	void ConfigureComponents(AQPBuildable* inBuildable) const override;

	/** Names of the attachment's connections that are used when it is placed in the middle of a belt */
	static const FName mInputConnection1;
	static const FName mOutputConnection1;

	/** Maximum angle between the belt's directions mMaxValidTurnOffset cm before and behind the attachment, in degrees. */
	UPROPERTY(EditDefaultsOnly)
	float mMaxValidTurnAngle = 3.f;
	UPROPERTY(EditDefaultsOnly)
	float mMaxValidTurnOffset = 240.f;

	UPROPERTY(Replicated, CustomSerialization)
	TObjectPtr<AQPBuildableConveyorBelt> mSnappedConveyor;
	/** Distance along this belt, in cm */
	UPROPERTY(Replicated, CustomSerialization)
	float mSnappedConveyorOffset = 0.f;
	UPROPERTY(CustomSerialization)
	TObjectPtr<UQPFactoryConnectionComponent> mSnappedConnection;
	/** Index of the preview's own connection that will be connected to mSnappedConnection */
	UPROPERTY(Replicated)
	int8 mSnappingConnectionIndex = INDEX_NONE;
	UPROPERTY(Replicated, CustomSerialization)
	TObjectPtr<AQPBuildableConveyorAttachment> mUpgradedConveyorAttachment;

private:
	UQPFactoryConnectionComponent* FindConveyorEnd(const FHitResult& hitResult) const;
	bool SnapToBelt(AQPBuildableConveyorBelt* belt, const FHitResult& hitResult);
	void StackOn(AQPBuildableConveyorAttachment* other, const FHitResult& hitResult);
	/** Returns false if there is no free conveyor end, or if no connection of the preview fits it. */
	bool SnapToConveyorEnd(const FHitResult& hitResult);
	/** Places the preview so that its connection `own` faces `connection`. */
	void SnapToConnection(
		const UQPFactoryConnectionComponent* connection, const UQPFactoryConnectionComponent* own, const FVector& aim);
	/** Returns true if the new building can take over all belts of the replaced `attachment`. */
	bool HasConnectionsOf(const AActor* attachment) const;
	void PlaceOnBelt();
	void JoinBelt(const AQPBuildable* built) const;
	void JoinConveyorEnd(const AQPBuildable* built) const;

	UPROPERTY()
	TArray<TObjectPtr<UQPFactoryConnectionComponent>> mAttachmentConnections;
};
