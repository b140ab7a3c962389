#pragma once

#include "Math/Box.h"
#include "Math/Sphere.h"

namespace UE::Math
{
	/** Bounds of an object: an axis-aligned box and a sphere with the same center. Used for components. */
	template <typename T>
	struct ENGINE_API TBoxSphereBounds
	{
		using FReal = T;

		TVector<T> Origin;
		TVector<T> BoxExtent;
		T SphereRadius = 0;

		constexpr TBoxSphereBounds() = default;
		explicit constexpr TBoxSphereBounds(EForceInit) {}
		constexpr TBoxSphereBounds(const TVector<T>& origin, const TVector<T>& extent, T radius)
			: Origin(origin), BoxExtent(extent), SphereRadius(radius)
		{
		}
		TBoxSphereBounds(const TBox<T>& box);
		TBoxSphereBounds(const TSphere<T>& sphere);
		TBoxSphereBounds(const TBox<T>& box, const TSphere<T>& sphere);

		constexpr bool operator==(const TBoxSphereBounds&) const = default;
		/** Returns bounds that contain both these bounds and `other`. */
		TBoxSphereBounds operator+(const TBoxSphereBounds& other) const;
		TBoxSphereBounds TransformBy(const TTransform<T>& transform) const;
		TBoxSphereBounds TransformBy(const TMatrix<T>& matrix) const;
		TBoxSphereBounds ExpandBy(T by) const;
		constexpr TBox<T> GetBox() const { return {Origin - BoxExtent, Origin + BoxExtent}; }
		bool ContainsNaN() const;
		/** Returns 0 for points inside the box. */
		T ComputeSquaredDistanceFromBoxToPoint(const TVector<T>& point) const
		{
			return GetBox().ComputeSquaredDistanceToPoint(point);
		}
		static constexpr bool BoxesIntersect(const TBoxSphereBounds& a, const TBoxSphereBounds& b)
		{
			return a.GetBox().Intersect(b.GetBox());
		}
	};

	extern template struct TBoxSphereBounds<double>;
}
