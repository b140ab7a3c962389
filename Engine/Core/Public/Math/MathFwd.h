#pragma once

// Forward declarations of the mathematical types. FVector and the other types without a suffix consist of doubles. Types with the suffix f,
// such as FVector3f, consist of floats. These are used for saving and rendering, and need explicit conversions.

#include "CoreTypes.h"

namespace UE::Math
{
	template <typename T>
	struct ENGINE_API TVector;
	template <typename T>
	struct ENGINE_API TVector2;
	template <typename T>
	struct ENGINE_API TVector4;
	template <typename T>
	struct ENGINE_API TRotator;
	template <typename T>
	struct ENGINE_API TQuat;
	template <typename T>
	struct ENGINE_API TMatrix;
	template <typename T>
	struct ENGINE_API TTransform;
	template <typename T>
	struct ENGINE_API TPlane;
	template <typename T>
	struct ENGINE_API TBox;
	template <typename T>
	struct ENGINE_API TBox2;
	template <typename T>
	struct ENGINE_API TSphere;
	template <typename T>
	struct ENGINE_API TBoxSphereBounds;
}

using FVector = UE::Math::TVector<double>;
using FVector2D = UE::Math::TVector2<double>;
using FVector4 = UE::Math::TVector4<double>;
using FRotator = UE::Math::TRotator<double>;
using FQuat = UE::Math::TQuat<double>;
using FMatrix = UE::Math::TMatrix<double>;
using FTransform = UE::Math::TTransform<double>;
using FPlane = UE::Math::TPlane<double>;
using FBox = UE::Math::TBox<double>;
using FBox2D = UE::Math::TBox2<double>;
using FSphere = UE::Math::TSphere<double>;
using FBoxSphereBounds = UE::Math::TBoxSphereBounds<double>;

using FVector3f = UE::Math::TVector<float>;
using FVector2f = UE::Math::TVector2<float>;
using FVector4f = UE::Math::TVector4<float>;
using FRotator3f = UE::Math::TRotator<float>;
using FQuat4f = UE::Math::TQuat<float>;
using FMatrix44f = UE::Math::TMatrix<float>;
using FTransform3f = UE::Math::TTransform<float>;
using FBox3f = UE::Math::TBox<float>;

struct FIntVector;
struct FIntPoint;
struct FColor;
struct FLinearColor;

/** Axis of a rotation, matrix or transform. */
namespace EAxis
{
	enum Type : int
	{
		None,
		X,
		Y,
		Z,
	};
}
