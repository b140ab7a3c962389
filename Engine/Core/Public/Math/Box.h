#pragma once

#include "Math/Vector.h"

namespace UE::Math
{
	/** Axis-aligned box. Invalid until the first point or box is added, which then sets both corners. */
	template <typename T>
	struct ENGINE_API TBox
	{
		using FReal = T;

		TVector<T> Min;
		TVector<T> Max;
		uint8 IsValid = 0;

		constexpr TBox() = default;
		explicit constexpr TBox(EForceInit) {}
		constexpr TBox(const TVector<T>& min, const TVector<T>& max) : Min(min), Max(max), IsValid(1) {}
		TBox(const TVector<T>* points, int32 count);
		template <typename U>
		requires(!std::is_same_v<T, U>) explicit constexpr TBox(const TBox<U>& box)
			: Min(box.Min), Max(box.Max), IsValid(box.IsValid)
		{
		}
		static constexpr TBox BuildAABB(const TVector<T>& center, const TVector<T>& extent)
		{
			return {center - extent, center + extent};
		}

		constexpr TBox& operator+=(const TVector<T>& point) { return *this += TBox(point, point); }
		constexpr TBox& operator+=(const TBox& box)
		{
			if (!IsValid)
			{
				*this = box;
			}
			else if (box.IsValid)
			{
				Min = Min.ComponentMin(box.Min);
				Max = Max.ComponentMax(box.Max);
			}
			return *this;
		}
		constexpr TBox operator+(const TVector<T>& point) const { return TBox(*this) += point; }
		constexpr TBox operator+(const TBox& box) const { return TBox(*this) += box; }
		constexpr bool operator==(const TBox&) const = default;
		bool Equals(const TBox& box, T tolerance = T(1.e-4)) const;

		// The extent and the size of an invalid box are 0.

		constexpr TVector<T> GetCenter() const { return (Min + Max) * T(0.5); }
		constexpr TVector<T> GetExtent() const { return IsValid ? (Max - Min) * T(0.5) : TVector<T>(); }
		constexpr TVector<T> GetSize() const { return IsValid ? Max - Min : TVector<T>(); }
		constexpr void GetCenterAndExtents(TVector<T>& outCenter, TVector<T>& outExtent) const
		{
			outCenter = GetCenter();
			outExtent = GetExtent();
		}
		constexpr T GetVolume() const { return GetSize().X * GetSize().Y * GetSize().Z; }
		/** Returns the nearest point in the box. A point inside is returned unchanged. */
		TVector<T> GetClosestPointTo(const TVector<T>& point) const { return point.ComponentMax(Min).ComponentMin(Max); }
		/** Returns 0 for points inside the box. */
		T ComputeSquaredDistanceToPoint(const TVector<T>& point) const
		{
			return TVector<T>::DistSquared(point, GetClosestPointTo(point));
		}

		/** Returns true if the boxes overlap or touch. */
		constexpr bool Intersect(const TBox& box) const
		{
			return Min.X <= box.Max.X && box.Min.X <= Max.X && Min.Y <= box.Max.Y && box.Min.Y <= Max.Y && Min.Z <= box.Max.Z &&
				   box.Min.Z <= Max.Z;
		}
		/** Returns the intersection of the boxes, or an invalid box if there is none. */
		TBox Overlap(const TBox& box) const;
		/** Returns false for points on the faces. */
		constexpr bool IsInside(const TVector<T>& p) const
		{
			return p.X > Min.X && p.X < Max.X && p.Y > Min.Y && p.Y < Max.Y && p.Z > Min.Z && p.Z < Max.Z;
		}
		/** Returns true for points on the faces. */
		constexpr bool IsInsideOrOn(const TVector<T>& p) const
		{
			return p.X >= Min.X && p.X <= Max.X && p.Y >= Min.Y && p.Y <= Max.Y && p.Z >= Min.Z && p.Z <= Max.Z;
		}
		constexpr bool IsInside(const TBox& box) const { return IsInside(box.Min) && IsInside(box.Max); }

		constexpr TBox ExpandBy(T all) const { return ExpandBy(TVector<T>(all, all, all)); }
		constexpr TBox ExpandBy(const TVector<T>& by) const { return IsValid ? TBox(Min - by, Max + by) : *this; }
		constexpr TBox ShiftBy(const TVector<T>& by) const { return IsValid ? TBox(Min + by, Max + by) : *this; }
		constexpr TBox MoveTo(const TVector<T>& center) const { return ShiftBy(center - GetCenter()); }
		/** Returns the bounds of the transformed box. An invalid box stays invalid. */
		TBox TransformBy(const TTransform<T>& transform) const;
		TBox TransformBy(const TMatrix<T>& matrix) const;
		TBox InverseTransformBy(const TTransform<T>& transform) const;

		FString ToString() const;
	};

	extern template struct TBox<double>;
	extern template struct TBox<float>;
}
