#pragma once

#include "Math/Vector.h"

namespace UE::Math
{
	/**
	 * Rotation as three angles in degrees.
	 *
	 * Yaw turns X to Y, pitch turns X to Z, and roll turns Z to Y. Roll is applied first, yaw last. The operators + and * work on each
	 * angle separately and do not limit it to 360 degrees. To combine two rotations, use quaternions.
	 */
	template <typename T>
	struct ENGINE_API TRotator
	{
		using FReal = T;

		T Pitch = 0;
		T Yaw = 0;
		T Roll = 0;

		static const TRotator ZeroRotator;

		constexpr TRotator() = default;
		constexpr TRotator(T pitch, T yaw, T roll) : Pitch(pitch), Yaw(yaw), Roll(roll) {}
		explicit constexpr TRotator(EForceInit) {}
		explicit TRotator(const TQuat<T>& quat);
		template <typename U>
		requires(!std::is_same_v<T, U>) explicit constexpr TRotator(const TRotator<U>& r)
			: Pitch(T(r.Pitch)), Yaw(T(r.Yaw)), Roll(T(r.Roll))
		{
		}

		constexpr TRotator operator+(const TRotator& r) const { return {Pitch + r.Pitch, Yaw + r.Yaw, Roll + r.Roll}; }
		constexpr TRotator operator-(const TRotator& r) const { return {Pitch - r.Pitch, Yaw - r.Yaw, Roll - r.Roll}; }
		constexpr TRotator operator*(T scale) const { return {Pitch * scale, Yaw * scale, Roll * scale}; }
		constexpr TRotator& operator+=(const TRotator& r) { return *this = *this + r; }
		constexpr TRotator& operator-=(const TRotator& r) { return *this = *this - r; }
		constexpr TRotator& operator*=(T scale) { return *this = *this * scale; }
		constexpr bool operator==(const TRotator&) const = default;

		/** Returns the equivalent angle in [0, 360). */
		static T ClampAxis(T degrees);
		/** Returns the equivalent angle in (-180, 180]. */
		static T NormalizeAxis(T degrees);
		TRotator Clamp() const { return {ClampAxis(Pitch), ClampAxis(Yaw), ClampAxis(Roll)}; }
		TRotator GetNormalized() const { return {NormalizeAxis(Pitch), NormalizeAxis(Yaw), NormalizeAxis(Roll)}; }
		void Normalize() { *this = GetNormalized(); }

		bool IsZero() const { return ClampAxis(Pitch) == 0 && ClampAxis(Yaw) == 0 && ClampAxis(Roll) == 0; }
		/** The tolerance applies to each axis. Whole turns are ignored. */
		bool IsNearlyZero(T tolerance = T(1.e-4)) const;
		bool Equals(const TRotator& r, T tolerance = T(1.e-4)) const { return (*this - r).IsNearlyZero(tolerance); }
		bool ContainsNaN() const { return !FMath::IsFinite(Pitch) || !FMath::IsFinite(Yaw) || !FMath::IsFinite(Roll); }

		/** Returns the direction in which the X axis points after this rotation. */
		TVector<T> Vector() const;
		TQuat<T> Quaternion() const;
		TRotator GetInverse() const;
		TVector<T> RotateVector(const TVector<T>& v) const;
		TVector<T> UnrotateVector(const TVector<T>& v) const;
		/** Returns roll, pitch and yaw, in this order. */
		constexpr TVector<T> Euler() const { return {Roll, Pitch, Yaw}; }

		/** For example "P=10.000000 Y=90.000000 R=0.000000". */
		FString ToString() const;
		/** Returns only the angles that are not 0, for example "R(P=1.00, Y=90.00)". Returns "R(0)" if all angles are 0. */
		FString ToCompactString() const;
	};

	template <typename T>
	inline constexpr TRotator<T> TRotator<T>::ZeroRotator{0, 0, 0};

	extern template struct TRotator<double>;
	extern template struct TRotator<float>;
}
