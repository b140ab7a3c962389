#pragma once

#include "Math/Quat.h"
#include "Math/Rotator.h"
#include "Math/Vector.h"

namespace UE::Math
{
	/**
	 * Scale, rotation and translation, applied in this order. A * B applies A first.
	 *
	 * The members are stored without gaps, in this order: rotation (X, Y, Z, W), translation, scale. Vectorized code reads them directly.
	 */
	template <typename T>
	struct ENGINE_API TTransform
	{
		using FReal = T;

		static const TTransform Identity;

		constexpr TTransform() = default;
		explicit constexpr TTransform(const TVector<T>& translation) : Translation(translation) {}
		explicit constexpr TTransform(const TQuat<T>& rotation) : Rotation(rotation) {}
		explicit TTransform(const TRotator<T>& rotation);
		constexpr TTransform(
			const TQuat<T>& rotation, const TVector<T>& translation, const TVector<T>& scale = TVector<T>(1, 1, 1))
			: Rotation(rotation), Translation(translation), Scale3D(scale)
		{
		}
		TTransform(const TRotator<T>& rotation, const TVector<T>& translation, const TVector<T>& scale = TVector<T>(1, 1, 1));
		/** Creates a transform from a matrix, without its shear. If the matrix mirrors, the scale is negative. */
		explicit TTransform(const TMatrix<T>& matrix);
		template <typename U>
		requires(!std::is_same_v<T, U>) explicit constexpr TTransform(const TTransform<U>& t)
			: Rotation(t.GetRotation()), Translation(t.GetTranslation()), Scale3D(t.GetScale3D())
		{
		}

		constexpr const TQuat<T>& GetRotation() const { return Rotation; }
		constexpr const TVector<T>& GetTranslation() const { return Translation; }
		constexpr const TVector<T>& GetLocation() const { return Translation; }
		constexpr const TVector<T>& GetScale3D() const { return Scale3D; }
		TRotator<T> Rotator() const;
		void SetRotation(const TQuat<T>& rotation) { Rotation = rotation; }
		void SetTranslation(const TVector<T>& translation) { Translation = translation; }
		void SetLocation(const TVector<T>& location) { Translation = location; }
		void SetScale3D(const TVector<T>& scale) { Scale3D = scale; }
		void AddToTranslation(const TVector<T>& delta) { Translation += delta; }

		/**
		 * Combines two transforms. If one of them mirrors, the result is computed with matrices, because quaternions cannot represent
		 * mirroring.
		 */
		TTransform operator*(const TTransform& other) const;
		TTransform& operator*=(const TTransform& other) { return *this = *this * other; }
		static void Multiply(TTransform* out, const TTransform* a, const TTransform* b) { *out = *a * *b; }
		constexpr bool operator==(const TTransform&) const = default;
		/** A quaternion and its negation count as equal, because they describe the same rotation. */
		bool Equals(const TTransform& other, T tolerance = T(1.e-4)) const;
		bool RotationEquals(const TTransform& other, T tolerance = T(1.e-4)) const;
		bool TranslationEquals(const TTransform& other, T tolerance = T(1.e-4)) const;
		bool Scale3DEquals(const TTransform& other, T tolerance = T(1.e-4)) const;
		bool ContainsNaN() const;
		/** Returns true if all numbers are finite and the rotation has unit length. */
		bool IsValid() const { return !ContainsNaN() && Rotation.IsNormalized(); }

		/** Scales of nearly 0 become 0. If all three are nearly 0, returns the identity. */
		TTransform Inverse() const;
		/** Returns this transform relative to `other`. The result multiplied by `other` is this transform. */
		TTransform GetRelativeTransform(const TTransform& other) const;

		constexpr TVector<T> TransformPosition(const TVector<T>& v) const
		{
			return Rotation.RotateVector(Scale3D * v) + Translation;
		}
		constexpr TVector<T> TransformPositionNoScale(const TVector<T>& v) const
		{
			return Rotation.RotateVector(v) + Translation;
		}
		constexpr TVector<T> TransformVector(const TVector<T>& v) const { return Rotation.RotateVector(Scale3D * v); }
		constexpr TVector<T> TransformVectorNoScale(const TVector<T>& v) const { return Rotation.RotateVector(v); }
		TVector<T> InverseTransformPosition(const TVector<T>& v) const
		{
			return Rotation.UnrotateVector(v - Translation) * GetSafeScaleReciprocal(Scale3D);
		}
		TVector<T> InverseTransformVector(const TVector<T>& v) const
		{
			return Rotation.UnrotateVector(v) * GetSafeScaleReciprocal(Scale3D);
		}
		constexpr TVector<T> InverseTransformVectorNoScale(const TVector<T>& v) const { return Rotation.UnrotateVector(v); }
		constexpr TQuat<T> TransformRotation(const TQuat<T>& q) const { return Rotation * q; }
		constexpr TQuat<T> InverseTransformRotation(const TQuat<T>& q) const { return Rotation.Inverse() * q; }
		/** Returns 1 / scale for each component, or 0 where the scale is nearly 0, so that the result is never infinite. */
		static TVector<T> GetSafeScaleReciprocal(const TVector<T>& scale, T tolerance = UE_SMALL_NUMBER);

		TVector<T> GetScaledAxis(EAxis::Type axis) const;
		TVector<T> GetUnitAxis(EAxis::Type axis) const;
		TMatrix<T> ToMatrixWithScale() const;

		/** Sets this transform to an interpolation between two transforms. Translation, rotation and scale are interpolated separately. */
		void Blend(const TTransform& a, const TTransform& b, T alpha);
		FString ToString() const;

		// Public only for the reflection system. Other code has to use the member functions.

		TQuat<T> Rotation;
		TVector<T> Translation;
		TVector<T> Scale3D{1, 1, 1};
	};

	template <typename T>
	inline constexpr TTransform<T> TTransform<T>::Identity{};

	extern template struct TTransform<double>;
	extern template struct TTransform<float>;
	static_assert(sizeof(TTransform<float>) == 40 && sizeof(TTransform<double>) == 80);
}
