#pragma once

#include "UObject/Object.h"
#include "Math/Vector.h"
#include "InputModifiers.generated.h"

/** Changes a key's value before it counts: how four keys make a direction. */
UCLASS(Abstract, Blueprintable, EditInlineNew, DefaultToInstanced)
class ENGINE_API UInputModifier : public UObject
{
	GENERATED_BODY()

public:
	virtual FVector ModifyRaw(const FVector& value, float deltaTime) const { return value; }
};

/** The other way, for all numbers or some. */
UCLASS()
class ENGINE_API UInputModifierNegate : public UInputModifier
{
	GENERATED_BODY()

public:
	FVector ModifyRaw(const FVector& value, float) const override
	{
		return FVector(bX ? -value.X : value.X, bY ? -value.Y : value.Y, bZ ? -value.Z : value.Z);
	}

	UPROPERTY(EditAnywhere)
	bool bX = true;
	UPROPERTY(EditAnywhere)
	bool bY = true;
	UPROPERTY(EditAnywhere)
	bool bZ = true;
};

/** Which number stands where afterwards. */
UENUM()
enum class EInputAxisSwizzle : uint8
{
	YXZ,
	ZYX,
	XZY,
	YZX,
	ZXY
};

/** Gives the numbers another order: as it stands, the first becomes the second, and the other way round. */
UCLASS()
class ENGINE_API UInputModifierSwizzleAxis : public UInputModifier
{
	GENERATED_BODY()

public:
	FVector ModifyRaw(const FVector& value, float) const override;

	UPROPERTY(EditAnywhere)
	EInputAxisSwizzle Order = EInputAxisSwizzle::YXZ;
};

/** So much more or less of each number. */
UCLASS()
class ENGINE_API UInputModifierScalar : public UInputModifier
{
	GENERATED_BODY()

public:
	FVector ModifyRaw(const FVector& value, float) const override { return value * Scalar; }

	UPROPERTY(EditAnywhere)
	FVector Scalar = FVector::OneVector;
};

/** Makes a speed of a stick's value, for actions that take a way as the mouse goes it. */
UCLASS()
class ENGINE_API UInputModifierScaleByDeltaTime : public UInputModifier
{
	GENERATED_BODY()

public:
	FVector ModifyRaw(const FVector& value, float deltaTime) const override { return value * deltaTime; }
};
