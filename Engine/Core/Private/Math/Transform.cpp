#include "Math/Transform.h"

#include "Math/Matrix.h"
#include "Math/RenderTransform.h"

#include "Containers/String.h"

namespace UE::Math
{
	namespace
	{
		template <typename T>
		bool IsMirrored(const TVector<T>& scale)
		{
			return scale.X < 0 || scale.Y < 0 || scale.Z < 0;
		}

		/** Returns a transform with the location and rotation of the matrix, and with the given scale. */
		template <typename T>
		TTransform<T> MakeWithScale(const TMatrix<T>& matrix, const TVector<T>& scale)
		{
			TMatrix<T> axes = matrix.GetMatrixWithoutScale();
			for (int32 axis = 0; axis < 3; ++axis)
			{
				if (scale[axis] < 0)
				{
					axes.SetAxis(axis, -axes.GetScaledAxis(EAxis::Type(EAxis::X + axis)));
				}
			}
			return {TQuat<T>(axes).GetNormalized(), matrix.GetOrigin(), scale};
		}
	}

	template <typename T>
	TTransform<T>::TTransform(const TRotator<T>& rotation) : Rotation(rotation)
	{
	}

	template <typename T>
	TTransform<T>::TTransform(const TRotator<T>& rotation, const TVector<T>& translation, const TVector<T>& scale)
		: Rotation(rotation), Translation(translation), Scale3D(scale)
	{
	}

	template <typename T>
	TTransform<T>::TTransform(const TMatrix<T>& matrix)
	{
		TVector<T> scale = matrix.GetScaleVector();
		if (matrix.Determinant() < 0)
		{
			scale.X = -scale.X;
		}
		*this = MakeWithScale(matrix, scale);
	}

	template <typename T>
	TRotator<T> TTransform<T>::Rotator() const
	{
		return Rotation.Rotator();
	}

	template <typename T>
	TTransform<T> TTransform<T>::operator*(const TTransform& other) const
	{
		if (IsMirrored(Scale3D) || IsMirrored(other.Scale3D))
		{
			return MakeWithScale(ToMatrixWithScale() * other.ToMatrixWithScale(), Scale3D * other.Scale3D);
		}
		return {other.Rotation * Rotation, other.TransformPosition(Translation), Scale3D * other.Scale3D};
	}

	template <typename T>
	bool TTransform<T>::Equals(const TTransform& other, T tolerance) const
	{
		return RotationEquals(other, tolerance) && TranslationEquals(other, tolerance) && Scale3DEquals(other, tolerance);
	}

	template <typename T>
	bool TTransform<T>::RotationEquals(const TTransform& other, T tolerance) const
	{
		return Rotation.Equals(other.Rotation, tolerance);
	}

	template <typename T>
	bool TTransform<T>::TranslationEquals(const TTransform& other, T tolerance) const
	{
		return Translation.Equals(other.Translation, tolerance);
	}

	template <typename T>
	bool TTransform<T>::Scale3DEquals(const TTransform& other, T tolerance) const
	{
		return Scale3D.Equals(other.Scale3D, tolerance);
	}

	template <typename T>
	bool TTransform<T>::ContainsNaN() const
	{
		return Rotation.ContainsNaN() || Translation.ContainsNaN() || Scale3D.ContainsNaN();
	}

	template <typename T>
	TTransform<T> TTransform<T>::Inverse() const
	{
		if (Scale3D.IsNearlyZero(UE_SMALL_NUMBER))
		{
			return Identity;
		}
		const TQuat<T> rotation = Rotation.Inverse();
		const TVector<T> scale = GetSafeScaleReciprocal(Scale3D);
		return {rotation, -rotation.RotateVector(scale * Translation), scale};
	}

	template <typename T>
	TTransform<T> TTransform<T>::GetRelativeTransform(const TTransform& other) const
	{
		const TVector<T> reciprocal = GetSafeScaleReciprocal(other.Scale3D);
		if (IsMirrored(Scale3D) || IsMirrored(other.Scale3D))
		{
			return MakeWithScale(ToMatrixWithScale() * other.ToMatrixWithScale().Inverse(), Scale3D * reciprocal);
		}
		return {other.Rotation.Inverse() * Rotation, other.InverseTransformPosition(Translation), Scale3D * reciprocal};
	}

	template <typename T>
	TVector<T> TTransform<T>::GetSafeScaleReciprocal(const TVector<T>& scale, T tolerance)
	{
		const auto reciprocal = [tolerance](T value) { return FMath::Abs(value) <= tolerance ? T(0) : 1 / value; };
		return {reciprocal(scale.X), reciprocal(scale.Y), reciprocal(scale.Z)};
	}

	template <typename T>
	TVector<T> TTransform<T>::GetScaledAxis(EAxis::Type axis) const
	{
		TVector<T> unit;
		unit[axis - EAxis::X] = 1;
		return TransformVector(unit);
	}

	template <typename T>
	TVector<T> TTransform<T>::GetUnitAxis(EAxis::Type axis) const
	{
		TVector<T> unit;
		unit[axis - EAxis::X] = 1;
		return TransformVectorNoScale(unit);
	}

	template <typename T>
	TMatrix<T> TTransform<T>::ToMatrixWithScale() const
	{
		return {Rotation.GetAxisX() * Scale3D.X, Rotation.GetAxisY() * Scale3D.Y, Rotation.GetAxisZ() * Scale3D.Z, Translation};
	}

	template <typename T>
	void TTransform<T>::Blend(const TTransform& a, const TTransform& b, T alpha)
	{
		*this = {TQuat<T>::Slerp(a.Rotation, b.Rotation, alpha), FMath::Lerp(a.Translation, b.Translation, alpha),
			FMath::Lerp(a.Scale3D, b.Scale3D, alpha)};
	}

	template <typename T>
	FString TTransform<T>::ToString() const
	{
		const TRotator<T> r = Rotator();
		return FString::Printf(TEXT("%f,%f,%f|%f,%f,%f|%f,%f,%f"), Translation.X, Translation.Y, Translation.Z, r.Pitch, r.Yaw,
			r.Roll, Scale3D.X, Scale3D.Y, Scale3D.Z);
	}

	template struct TTransform<double>;
	template struct TTransform<float>;
}

FRenderTransform::FRenderTransform(const FTransform3f& transform) : FRenderTransform(transform.ToMatrixWithScale()) {}

FRenderTransform::FRenderTransform(const FMatrix44f& matrix) : Origin(matrix.GetOrigin())
{
	matrix.GetScaledAxes(TransformRows[0], TransformRows[1], TransformRows[2]);
}
