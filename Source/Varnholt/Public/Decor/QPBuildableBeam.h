#pragma once

#include "Decor/QPBuildableFactoryBuilding.h"
#include "QPBuildableBeam.generated.h"

/** A beam with the length that the player has chosen. Another beam can continue at its end. */
UCLASS()
class VARNHOLT_API AQPBuildableBeam : public AQPBuildableFactoryBuilding
{
	GENERATED_BODY()
public:
	AQPBuildableBeam(const FObjectInitializer& initializer = FObjectInitializer::Get());

	void BeginPlay() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;

	/** Server only. Beams without a maximum length always have the default length. */
	void SetLength(float length);
	float GetLength() const { return mLength; }
	/** Length of the unscaled mesh, in cm. */
	float GetDefaultLength() const { return mDefaultLength; }
	float GetMaxLength() const { return mMaxLength; }
	float GetSize() const { return mSize; }
	FVector GetInstanceScale() const override
	{
		return mLength > 0 && mDefaultLength > 0 ? FVector(1, 1, mLength / mDefaultLength) : FVector::OneVector;
	}

	void GetAttachmentPoints(TArray<const FQPAttachmentPoint*>& out_points) const override;

protected:
	int32 GetDismantleRefundReturnsMultiplier() const override;
	void OnBuildEffectActorFinished() override;
	UFUNCTION()
	void OnRep_Length();

	/** Width and height of the beam, whose cross-section is a square. */
	UPROPERTY(EditDefaultsOnly)
	float mSize = 0;
	UPROPERTY(EditDefaultsOnly)
	float mDefaultLength = 0;
	UPROPERTY(EditDefaultsOnly)
	float mMaxLength = 0;

private:
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_Length)
	float mLength = 0;
	FQPAttachmentPoint mEnd;
};

UCLASS()
class VARNHOLT_API AQPBuildableBeamLightweight : public AQPBuildableBeam
{
	GENERATED_BODY()
public:
	AQPBuildableBeamLightweight(const FObjectInitializer& initializer = FObjectInitializer::Get())
		: Super(initializer.DoNotCreateDefaultSubobject(MeshComponentFName))
	{
	}
};
