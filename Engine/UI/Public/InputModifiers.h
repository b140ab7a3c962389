#pragma once

#include "Math/Vector.h"
#include "UObject/Object.h"
#include "InputModifiers.generated.h"

/** Changes the value of a key before it is used. This allows four keys to form a direction. */
UCLASS(Abstract, Blueprintable, EditInlineNew, DefaultToInstanced)
class ENGINE_API UInputModifier : public UObject
{
	GENERATED_BODY()

public:
	virtual FVector ModifyRaw(const FVector& value, float deltaTime) const { return value; }
};

/** Negates all components or some of them. */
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

/** Order of the components in the result. */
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

/** Multiplies the value by the frame time. Converts the position of a stick to a distance per frame, as for mouse movement. */
UCLASS()
class ENGINE_API UInputModifierScaleByDeltaTime : public UInputModifier
{
	GENERATED_BODY()

public:
	FVector ModifyRaw(const FVector& value, float deltaTime) const override { return value * deltaTime; }
};
