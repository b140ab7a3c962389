#pragma once

#include "Math/Vector.h"

namespace UE::Math
{
	/** 4x4 matrix in row-major order. The rows are the three axes and the origin. Points are row vectors, so A * B applies A first. */
	template <typename T>
	struct ENGINE_API TMatrix
	{
		using FReal = T;

		T M[4][4] = {{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}};

		static const TMatrix Identity;

		constexpr TMatrix() = default;
		constexpr TMatrix(const TVector<T>& x, const TVector<T>& y, const TVector<T>& z, const TVector<T>& origin)
			: M{{x.X, x.Y, x.Z, 0}, {y.X, y.Y, y.Z, 0}, {z.X, z.Y, z.Z, 0}, {origin.X, origin.Y, origin.Z, 1}}
		{
		}
		template <typename U>
		requires(!std::is_same_v<T, U>) explicit TMatrix(const TMatrix<U>& matrix)
		{
			for (int32 row = 0; row < 4; ++row)
			{
				for (int32 column = 0; column < 4; ++column)
				{
					M[row][column] = T(matrix.M[row][column]);
				}
			}
		}

		TMatrix operator*(const TMatrix& other) const;
		TMatrix& operator*=(const TMatrix& other) { return *this = *this * other; }
		bool operator==(const TMatrix& other) const;
		bool Equals(const TMatrix& other, T tolerance = T(1.e-4)) const;
		bool ContainsNaN() const;

		constexpr TVector<T> TransformPosition(const TVector<T>& v) const { return TransformVector(v) + GetOrigin(); }
		constexpr TVector<T> TransformVector(const TVector<T>& v) const { return Row(0) * v.X + Row(1) * v.Y + Row(2) * v.Z; }
		TVector<T> InverseTransformPosition(const TVector<T>& v) const { return Inverse().TransformPosition(v); }
		TVector<T> InverseTransformVector(const TVector<T>& v) const { return Inverse().TransformVector(v); }

		T Determinant() const;
		/** Returns the identity if the matrix cannot be inverted. */
		TMatrix Inverse() const;

		constexpr TVector<T> GetOrigin() const { return Row(3); }
		constexpr TVector<T> GetScaledAxis(EAxis::Type axis) const { return Row(axis - EAxis::X); }
		TVector<T> GetUnitAxis(EAxis::Type axis) const { return GetScaledAxis(axis).GetSafeNormal(); }
		void GetScaledAxes(TVector<T>& outX, TVector<T>& outY, TVector<T>& outZ) const;
		void SetAxis(int32 axis, const TVector<T>& v) { SetRow(axis, v); }
		/** Returns the lengths of the axes. */
		TVector<T> GetScaleVector(T tolerance = UE_SMALL_NUMBER) const;
		/** Normalizes the axes and returns their old lengths, or 0 for axes that are too short. */
		TVector<T> ExtractScaling(T tolerance = UE_SMALL_NUMBER);
		TMatrix GetMatrixWithoutScale(T tolerance = UE_SMALL_NUMBER) const;

		/** Return the rotation. The scale has no effect. */
		TRotator<T> Rotator() const;
		TQuat<T> ToQuat() const;
		FString ToString() const;

	private:
		constexpr TVector<T> Row(int32 row) const { return {M[row][0], M[row][1], M[row][2]}; }
		void SetRow(int32 row, const TVector<T>& v)
		{
			M[row][0] = v.X;
			M[row][1] = v.Y;
			M[row][2] = v.Z;
		}
	};

	template <typename T>
	inline constexpr TMatrix<T> TMatrix<T>::Identity{};

	extern template struct TMatrix<double>;
	extern template struct TMatrix<float>;
}
