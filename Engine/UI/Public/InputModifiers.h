#pragma once

#include "Math/Vector.h"
#include "UObject/Object.h"
#include "InputModifiers.generated.h"

/** Changes the value of a key before the action receives it. For example, modifiers can combine four keys to a direction. */
UCLASS(Abstract, Blueprintable, EditInlineNew, DefaultToInstanced)
class ENGINE_API UInputModifier : public UObject
{
	GENERATED_BODY()

public:
	virtual FVector ModifyRaw(const FVector& value, float deltaTime) const { return value; }
};

/** Reverses the sign of some or all components. */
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

/** Order in which UInputModifierSwizzleAxis arranges the components of the input value. */
UENUM()
enum class EInputAxisSwizzle : uint8
{
	YXZ,
	ZYX,
	XZY,
	YZX,
	ZXY
};

/** Reorders the components. By default, swaps X and Y. */
UCLASS()
class ENGINE_API UInputModifierSwizzleAxis : public UInputModifier
{
	GENERATED_BODY()

public:
	FVector ModifyRaw(const FVector& value, float) const override;

	UPROPERTY(EditAnywhere)
	EInputAxisSwizzle Order = EInputAxisSwizzle::YXZ;
};

/** Multiplies each component by a factor. */
UCLASS()
class ENGINE_API UInputModifierScalar : public UInputModifier
{
	GENERATED_BODY()

public:
	FVector ModifyRaw(const FVector& value, float) const override { return value * Scalar; }

	UPROPERTY(EditAnywhere)
	FVector Scalar = FVector::OneVector;
};

/** Multiplies the value by the frame time, so that a stick can be used like a mouse. */
UCLASS()
class ENGINE_API UInputModifierScaleByDeltaTime : public UInputModifier
{
	GENERATED_BODY()

public:
	FVector ModifyRaw(const FVector& value, float deltaTime) const override { return value * deltaTime; }
};
