#include "Math/Box.h"
#include "Math/Box2D.h"
#include "Math/BoxSphereBounds.h"
#include "Math/Matrix.h"
#include "Math/Plane.h"
#include "Math/Transform.h"

#include "Containers/String.h"

namespace UE::Math
{
	template <typename T>
	TBox<T>::TBox(const TVector<T>* points, int32 count)
	{
		for (int32 i = 0; i < count; ++i)
		{
			*this += points[i];
		}
	}

	template <typename T>
	bool TBox<T>::Equals(const TBox& box, T tolerance) const
	{
		return IsValid == box.IsValid && Min.Equals(box.Min, tolerance) && Max.Equals(box.Max, tolerance);
	}

	template <typename T>
	TBox<T> TBox<T>::Overlap(const TBox& box) const
	{
		return Intersect(box) ? TBox(Min.ComponentMax(box.Min), Max.ComponentMin(box.Max)) : TBox();
	}

	template <typename T>
	TBox<T> TBox<T>::TransformBy(const TTransform<T>& transform) const
	{
		return TransformBy(transform.ToMatrixWithScale());
	}

	template <typename T>
	TBox<T> TBox<T>::TransformBy(const TMatrix<T>& matrix) const
	{
		if (!IsValid)
		{
			return *this;
		}
		const TVector<T> extent = GetExtent();
		TVector<T> x, y, z;
		matrix.GetScaledAxes(x, y, z);
		return BuildAABB(
			matrix.TransformPosition(GetCenter()), x.GetAbs() * extent.X + y.GetAbs() * extent.Y + z.GetAbs() * extent.Z);
	}

	template <typename T>
	TBox<T> TBox<T>::InverseTransformBy(const TTransform<T>& transform) const
	{
		return TransformBy(transform.ToMatrixWithScale().Inverse());
	}

	template <typename T>
	FString TBox<T>::ToString() const
	{
		return FString::Printf(
			TEXT("IsValid=%s, Min=(%s), Max=(%s)"), IsValid ? TEXT("true") : TEXT("false"), *Min.ToString(), *Max.ToString());
	}

	template <typename T>
	TBox2<T>& TBox2<T>::operator+=(const TVector2<T>& point)
	{
		if (!bIsValid)
		{
			return *this = TBox2(point, point);
		}
		Min = {FMath::Min(Min.X, point.X), FMath::Min(Min.Y, point.Y)};
		Max = {FMath::Max(Max.X, point.X), FMath::Max(Max.Y, point.Y)};
		return *this;
	}

	template <typename T>
	TPlane<T>::TPlane(const TVector<T>& a, const TVector<T>& b, const TVector<T>& c)
		: TPlane(a, ((b - a) ^ (c - a)).GetSafeNormal())
	{
	}

	template <typename T>
	TBoxSphereBounds<T>::TBoxSphereBounds(const TBox<T>& box)
		: Origin(box.GetCenter()), BoxExtent(box.GetExtent()), SphereRadius(BoxExtent.Size())
	{
	}

	template <typename T>
	TBoxSphereBounds<T>::TBoxSphereBounds(const TSphere<T>& sphere)
		: Origin(sphere.Center), BoxExtent(sphere.W), SphereRadius(sphere.W)
	{
	}

	template <typename T>
	TBoxSphereBounds<T>::TBoxSphereBounds(const TBox<T>& box, const TSphere<T>& sphere) : TBoxSphereBounds(box)
	{
		SphereRadius = FMath::Min(SphereRadius, TVector<T>::Dist(Origin, sphere.Center) + sphere.W);
	}

	template <typename T>
	TBoxSphereBounds<T> TBoxSphereBounds<T>::operator+(const TBoxSphereBounds& other) const
	{
		TBoxSphereBounds both(GetBox() + other.GetBox());
		both.SphereRadius = FMath::Min(both.SphereRadius, FMath::Max(TVector<T>::Dist(both.Origin, Origin) + SphereRadius,
															  TVector<T>::Dist(both.Origin, other.Origin) + other.SphereRadius));
		return both;
	}

	template <typename T>
	TBoxSphereBounds<T> TBoxSphereBounds<T>::TransformBy(const TTransform<T>& transform) const
	{
		return TransformBy(transform.ToMatrixWithScale());
	}

	template <typename T>
	TBoxSphereBounds<T> TBoxSphereBounds<T>::TransformBy(const TMatrix<T>& matrix) const
	{
		const TBox<T> box = GetBox().TransformBy(matrix);
		return {box.GetCenter(), box.GetExtent(),
			FMath::Min(box.GetExtent().Size(), SphereRadius * matrix.GetScaleVector().GetMax())};
	}

	template <typename T>
	TBoxSphereBounds<T> TBoxSphereBounds<T>::ExpandBy(T by) const
	{
		return {Origin, BoxExtent + by, SphereRadius + by};
	}

	template <typename T>
	bool TBoxSphereBounds<T>::ContainsNaN() const
	{
		return Origin.ContainsNaN() || BoxExtent.ContainsNaN() || !FMath::IsFinite(SphereRadius);
	}

	template struct TBox<double>;
	template struct TBox<float>;
	template struct TBox2<double>;
	template struct TPlane<double>;
	template struct TPlane<float>;
	template struct TSphere<double>;
	template struct TBoxSphereBounds<double>;
}
