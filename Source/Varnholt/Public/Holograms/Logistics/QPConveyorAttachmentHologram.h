#pragma once

#include "Holograms/QPFactoryHologram.h"
#include "QPConveyorAttachmentHologram.generated.h"

class AQPBuildableConveyorAttachment;
class AQPBuildableConveyorBelt;

/** The preview of a splitter or merger: in the middle of a belt, which it parts, at the end of one, or on top of another. */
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
	/** Into a belt, or onto another attachment. */
	bool TrySnapToActor(const FHitResult& hitResult) override;
	/** To the free end of a conveyor, or freely. */
	void SetHologramLocationAndRotation(const FHitResult& hitResult) override;
	AActor* GetUpgradedActor() const override;
	/** It does so only while it snaps to guidelines, and else stands on or below the other one. */
	bool CanTakePlaceOf(const AActor* attachment) const;
	/** The free end of a conveyor that it will join. Others may touch it as well. */
	const UQPFactoryConnectionComponent* GetSnappedConnection() const { return mSnappedConnection; }
	float GetHologramHoverHeight() const override { return 100.f; }
	int32 GetRotationStep() const override;
	bool CanNudgeHologram() const override;
	bool ShouldActorBeConsideredForGuidelines(const AActor* actor) const override;
	void PostConstructMessageDeserialization() override;

protected:
	void GetIgnoredClearanceActors(TArray<AActor*>& ignoredActors) const override;
	void CheckValidPlacement() override;
	void ConfigureComponents(AQPBuildable* inBuildable) const override;

	/** By these its own connections go into a belt. */
	static const FName mInputConnection1;
	static const FName mOutputConnection1;

	/** A belt may not turn that much, in degrees, within that distance to either side. */
	UPROPERTY(EditDefaultsOnly)
	float mMaxValidTurnAngle = 3.f;
	UPROPERTY(EditDefaultsOnly)
	float mMaxValidTurnOffset = 240.f;

	/** The belt in which it sits, and where. */
	UPROPERTY(Replicated, CustomSerialization)
	TObjectPtr<AQPBuildableConveyorBelt> mSnappedConveyor;
	UPROPERTY(Replicated, CustomSerialization)
	float mSnappedConveyorOffset = 0.f;
	/** See GetSnappedConnection, and its own connection for that. */
	UPROPERTY(CustomSerialization)
	TObjectPtr<UQPFactoryConnectionComponent> mSnappedConnection;
	UPROPERTY(Replicated)
	int8 mSnappingConnectionIndex = INDEX_NONE;
	UPROPERTY(Replicated, CustomSerialization)
	TObjectPtr<AQPBuildableConveyorAttachment> mUpgradedConveyorAttachment;

private:
	UQPFactoryConnectionComponent* FindConveyorEnd(const FHitResult& hitResult) const;
	bool SnapToBelt(AQPBuildableConveyorBelt* belt, const FHitResult& hitResult);
	void StackOn(AQPBuildableConveyorAttachment* other, const FHitResult& hitResult);
	/** False when none of its own connections fits there. */
	bool SnapToConveyorEnd(const FHitResult& hitResult);
	/** Puts its own connection onto the other one, face to face. */
	void SnapToConnection(
		const UQPFactoryConnectionComponent* connection, const UQPFactoryConnectionComponent* own, const FVector& aim);
	/** Whether all that is joined to it will fit again. */
	bool HasConnectionsOf(const AActor* attachment) const;
	void PlaceOnBelt();
	void JoinBelt(const AQPBuildable* built) const;
	void JoinConveyorEnd(const AQPBuildable* built) const;

	UPROPERTY()
	TArray<TObjectPtr<UQPFactoryConnectionComponent>> mAttachmentConnections;
};
