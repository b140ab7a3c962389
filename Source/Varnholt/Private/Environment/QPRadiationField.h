#pragma once

#include "Containers/Map.h"
#include "Math/IntVector.h"
#include "Math/Vector.h"

/**
 * All places that give off radiation, laid out for measuring it: those that stay in cells, so that far cells are passed over as a whole,
 * and those that move in one list, made anew each time.
 *
 * Measuring is open to any thread while nobody changes it.
 */
class FQPRadiationField
{
public:
	/** Where an emitter stands in it; -1 while it does not. */
	struct FPlace
	{
		int32 Cell = INDEX_NONE;
		int32 Slot = INDEX_NONE;
	};
	struct FLaws
	{
		/** Metres; nearer is no worse. */
		float LeastDistance = 0.01f;
		/** Part that each metre of air takes. */
		float Falloff = 0.f;
		/** What may be missing from an exposure in all. */
		float Negligible = 0.f;
	};
	struct FExposure
	{
		float Intensity = 0.f;
		/** To the emitters, each as long as it is strong. */
		FVector Direction = FVector::ZeroVector;
	};

	/** Adds it, or changes it. */
	void Set(FPlace& place, const FVector& location, float strength);
	void Remove(FPlace& place);
	/** Room for so many that move; they are nothing until they are set. Any thread may set its own. */
	void ResetMoving(int32 count);
	void SetMoving(int32 index, const FVector& location, float strength);

	FExposure Measure(const FVector& location, const FLaws& laws) const;

private:
	/** Four at a time. Places are relative to the origin; a strength of 0 marks those that are free. */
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
	/** Beyond it, all that stay together are not worth a look. */
	double GetReach(const FLaws& laws) const;

	TMap<FIntVector, int32> CellIndices;
	TArray<FCell> Cells;
	/** Of all in the cells. */
	double Strength = 0.;
	FEmitters Moving;
};
