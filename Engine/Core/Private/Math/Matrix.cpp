#include "Math/Matrix.h"

#include "Math/Quat.h"
#include "Math/Rotator.h"

#include "Containers/String.h"

namespace UE::Math
{
	template <typename T>
	TMatrix<T> TMatrix<T>::operator*(const TMatrix& other) const
	{
		TMatrix product;
		for (int32 row = 0; row < 4; ++row)
		{
			for (int32 column = 0; column < 4; ++column)
			{
				product.M[row][column] = M[row][0] * other.M[0][column] + M[row][1] * other.M[1][column] +
										 M[row][2] * other.M[2][column] + M[row][3] * other.M[3][column];
			}
		}
		return product;
	}

	template <typename T>
	bool TMatrix<T>::operator==(const TMatrix& other) const
	{
		return Equals(other, 0);
	}

	template <typename T>
	bool TMatrix<T>::Equals(const TMatrix& other, T tolerance) const
	{
		for (int32 i = 0; i < 16; ++i)
		{
			if (!(FMath::Abs(M[i / 4][i % 4] - other.M[i / 4][i % 4]) <= tolerance))
			{
				return false;
			}
		}
		return true;
	}

	template <typename T>
	bool TMatrix<T>::ContainsNaN() const
	{
		for (int32 i = 0; i < 16; ++i)
		{
			if (!FMath::IsFinite(M[i / 4][i % 4]))
			{
				return true;
			}
		}
		return false;
	}

	namespace
	{
		/** 2x2 determinants. Used to compute the determinant and the inverse of a 4x4 matrix. */
		template <typename T>
		struct TMinors
		{
			T Upper[6];
			T Lower[6];

			explicit TMinors(const T (&m)[4][4])
			{
				constexpr int32 Columns[6][2] = {{0, 1}, {0, 2}, {0, 3}, {1, 2}, {1, 3}, {2, 3}};
				for (int32 i = 0; i < 6; ++i)
				{
					const int32 a = Columns[i][0];
					const int32 b = Columns[i][1];
					Upper[i] = m[0][a] * m[1][b] - m[1][a] * m[0][b];
					Lower[i] = m[2][a] * m[3][b] - m[3][a] * m[2][b];
				}
			}

			T Determinant() const
			{
				return Upper[0] * Lower[5] - Upper[1] * Lower[4] + Upper[2] * Lower[3] + Upper[3] * Lower[2] -
					   Upper[4] * Lower[1] + Upper[5] * Lower[0];
			}
		};
	}

	template <typename T>
	T TMatrix<T>::Determinant() const
	{
		return TMinors<T>(M).Determinant();
	}

	template <typename T>
	TMatrix<T> TMatrix<T>::Inverse() const
	{
		const TMinors<T> minors(M);
		const T determinant = minors.Determinant();
		if (determinant == 0 || !FMath::IsFinite(determinant))
		{
			return Identity;
		}
		const T(&u)[6] = minors.Upper;
		const T(&l)[6] = minors.Lower;
		const T cofactors[4][4] = {
			{M[1][1] * l[5] - M[1][2] * l[4] + M[1][3] * l[3], -M[0][1] * l[5] + M[0][2] * l[4] - M[0][3] * l[3],
				M[3][1] * u[5] - M[3][2] * u[4] + M[3][3] * u[3], -M[2][1] * u[5] + M[2][2] * u[4] - M[2][3] * u[3]},
			{-M[1][0] * l[5] + M[1][2] * l[2] - M[1][3] * l[1], M[0][0] * l[5] - M[0][2] * l[2] + M[0][3] * l[1],
				-M[3][0] * u[5] + M[3][2] * u[2] - M[3][3] * u[1], M[2][0] * u[5] - M[2][2] * u[2] + M[2][3] * u[1]},
			{M[1][0] * l[4] - M[1][1] * l[2] + M[1][3] * l[0], -M[0][0] * l[4] + M[0][1] * l[2] - M[0][3] * l[0],
				M[3][0] * u[4] - M[3][1] * u[2] + M[3][3] * u[0], -M[2][0] * u[4] + M[2][1] * u[2] - M[2][3] * u[0]},
			{-M[1][0] * l[3] + M[1][1] * l[1] - M[1][2] * l[0], M[0][0] * l[3] - M[0][1] * l[1] + M[0][2] * l[0],
				-M[3][0] * u[3] + M[3][1] * u[1] - M[3][2] * u[0], M[2][0] * u[3] - M[2][1] * u[1] + M[2][2] * u[0]},
		};
		TMatrix inverse;
		for (int32 i = 0; i < 16; ++i)
		{
			inverse.M[i / 4][i % 4] = cofactors[i / 4][i % 4] / determinant;
		}
		return inverse;
	}

	template <typename T>
	void TMatrix<T>::GetScaledAxes(TVector<T>& outX, TVector<T>& outY, TVector<T>& outZ) const
	{
		outX = Row(0);
		outY = Row(1);
		outZ = Row(2);
	}

	template <typename T>
	TVector<T> TMatrix<T>::GetScaleVector(T tolerance) const
	{
		return TMatrix(*this).ExtractScaling(tolerance);
	}

	template <typename T>
	TVector<T> TMatrix<T>::ExtractScaling(T tolerance)
	{
		TVector<T> scale;
		for (int32 axis = 0; axis < 3; ++axis)
		{
			const TVector<T> row = Row(axis);
			const T squared = row.SizeSquared();
			if (squared > tolerance)
			{
				scale[axis] = FMath::Sqrt(squared);
				SetRow(axis, row / scale[axis]);
			}
		}
		return scale;
	}

	template <typename T>
	TMatrix<T> TMatrix<T>::GetMatrixWithoutScale(T tolerance) const
	{
		TMatrix unscaled = *this;
		unscaled.ExtractScaling(tolerance);
		return unscaled;
	}

	template <typename T>
	TRotator<T> TMatrix<T>::Rotator() const
	{
		return ToQuat().Rotator();
	}

	template <typename T>
	TQuat<T> TMatrix<T>::ToQuat() const
	{
		return TQuat<T>(GetMatrixWithoutScale()).GetNormalized();
	}

	template <typename T>
	FString TMatrix<T>::ToString() const
	{
		FString text;
		for (int32 row = 0; row < 4; ++row)
		{
			text += FString::Printf(TEXT("[%g %g %g %g] "), M[row][0], M[row][1], M[row][2], M[row][3]);
		}
		return text;
	}

	template struct TMatrix<double>;
	template struct TMatrix<float>;
}
