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
	virtual FVector ModifyRaw(const FVector& value) const { return value; }
};

/** The other way. */
UCLASS()
class ENGINE_API UInputModifierNegate : public UInputModifier
{
	GENERATED_BODY()

public:
	FVector ModifyRaw(const FVector& value) const override { return -value; }
};

/** The first number becomes the second, and the other way round. */
UCLASS()
class ENGINE_API UInputModifierSwizzleAxis : public UInputModifier
{
	GENERATED_BODY()

public:
	FVector ModifyRaw(const FVector& value) const override { return FVector(value.Y, value.X, value.Z); }
};
