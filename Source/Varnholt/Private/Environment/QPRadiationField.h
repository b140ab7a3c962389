#pragma once

#include "Containers/Map.h"
#include "Math/IntVector.h"
#include "Math/Vector.h"

/**
 * All emitters of radiation, arranged for fast measuring. Static emitters are grouped in cells, so that distant cells can be skipped.
 * Moving emitters are in a single list, which is rebuilt in each tick.
 *
 * Any thread can measure as long as no thread changes the field.
 */
class FQPRadiationField
{
public:
	/** Cell and slot in which a static emitter is stored. -1 if it is not in the field. */
	struct FPlace
	{
		int32 Cell = INDEX_NONE;
		int32 Slot = INDEX_NONE;
	};
	struct FLaws
	{
		/** Minimum distance in meters. Shorter distances count as this value. */
		float LeastDistance = 0.01f;
		/** Fraction of the radiation that each meter of air absorbs. */
		float Falloff = 0.f;
		/** Maximum total intensity that may be lost because distant cells are skipped. */
		float Negligible = 0.f;
	};
	struct FExposure
	{
		float Intensity = 0.f;
		/** Direction towards the emitters, weighted by their intensity. */
		FVector Direction = FVector::ZeroVector;
	};

	/** Adds or updates a static emitter. */
	void Set(FPlace& place, const FVector& location, float strength);
	void Remove(FPlace& place);
	/**
	 * Removes all moving emitters and makes room for `count` new ones. Threads can then call SetMoving at the same time, with different
	 * indices.
	 */
	void ResetMoving(int32 count);
	void SetMoving(int32 index, const FVector& location, float strength);

	FExposure Measure(const FVector& location, const FLaws& laws) const;

private:
	/** Arrays for measuring four emitters at a time. Locations are relative to `Origin`. A strength of 0 marks a free slot. */
	struct FEmitters
	{
		void SetNum(int32 count);
		void Set(int32 index, const FVector& location, float strength);
		void Measure(const FVector& location, const FLaws& laws, FExposure& exposure) const;

		FVector Origin = FVector::ZeroVector;
		TArray<float> X;
		TArray<float> Y;
		TArray<float> Z;
		TArray<float> Strength;
	};
	struct FCell
	{
		FEmitters Emitters;
		TArray<int32> Free;
	};

	static FIntVector GetCellAt(const FVector& location);
	/** Returns the distance beyond which all static emitters would be negligible, even if they were in one place. */
	double GetReach(const FLaws& laws) const;

	TMap<FIntVector, int32> CellIndices;
	TArray<FCell> Cells;
	/** Total strength of all static emitters. */
	double Strength = 0.;
	FEmitters Moving;
};
