#pragma once

#include "CoreMinimal.h"
#include "InputActionValue.generated.h"

UENUM(BlueprintType)
enum class EInputActionValueType : uint8
{
	Boolean,
	Axis1D,
	Axis2D,
	Axis3D
};

/** Value of an input action, with up to three components. */
USTRUCT(BlueprintType)
struct FInputActionValue
{
	GENERATED_BODY()

	FInputActionValue() = default;
	explicit FInputActionValue(bool value) : Value(value ? 1. : 0., 0., 0.) {}
	explicit FInputActionValue(float value) : Value(value, 0., 0.), ValueType(EInputActionValueType::Axis1D) {}
	explicit FInputActionValue(const FVector2D& value) : Value(value.X, value.Y, 0.), ValueType(EInputActionValueType::Axis2D) {}
	explicit FInputActionValue(const FVector& value) : Value(value), ValueType(EInputActionValueType::Axis3D) {}
	/** Creates a value of the given type. Components that this type does not have are set to 0. */
	FInputActionValue(EInputActionValueType type, const FVector& value)
		: Value(
			  value.X, type >= EInputActionValueType::Axis2D ? value.Y : 0., type == EInputActionValueType::Axis3D ? value.Z : 0.)
		, ValueType(type)
	{
	}

	template <typename T>
	T Get() const
	{
		if constexpr (std::is_same_v<T, bool>)
		{
			return IsNonZero();
		}
		else if constexpr (std::is_same_v<T, FVector>)
		{
			return Value;
		}
		else if constexpr (std::is_same_v<T, FVector2D>)
		{
			return FVector2D(Value.X, Value.Y);
		}
		else
		{
			return T(Value.X);
		}
	}
	bool IsNonZero() const { return GetMagnitudeSq() >= 1e-8f; }
	float GetMagnitudeSq() const { return float(Value.SizeSquared()); }
	EInputActionValueType GetValueType() const { return ValueType; }
	FString ToString() const { return Value.ToString(); }

private:
	FVector Value = FVector::ZeroVector;
	EInputActionValueType ValueType = EInputActionValueType::Boolean;
};
