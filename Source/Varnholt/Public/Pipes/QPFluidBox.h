#pragma once

#include "CoreMinimal.h"
#include "UObject/Interface.h"
#include "UObject/StructTraits.h"
#include "QPFluidBox.generated.h"

class UQPPipeConnectionComponent;

/**
 * The room for fluid in one pipe, tank or port. Volumes are cubic metres, heights metres, flows cubic metres a second.
 *
 * Whoever owns it says how it is shaped; the network that it belongs to moves fluid between it and its neighbours, and notes here what
 * happened in the last step. There is no lock: the network steps before the factory works.
 */
USTRUCT()
struct VARNHOLT_API FFluidBox
{
	GENERATED_BODY()
public:
	static constexpr float DEFAULT_FLOW_LIMIT = 10;
	/** Smaller boxes make the flow swing. */
	static constexpr float MINIMUM_VOLUME = 5;

	// For those who tune the pipes. In all worlds of the process; only between the steps of the networks.

	/** How much of its overfill a box needs for the whole pressure of its group. */
	static float OVERFILL_USED_FOR_PRESSURE_PCT;
	static float PRESSURE_LOSS;

	bool operator==(const FFluidBox& other) const { return FMath::Abs(Content - other.Content) <= 1e-8f; }
	/** Only the content, and only in saves. */
	bool Serialize(FArchive& archive);

	// Inventories count litres. Callers look before they take.

	void AddContentInLiters(int32 liters) { AddContent(float(liters) * 0.001f); }
	void RemoveContentInLiters(int32 liters) { AddContent(float(liters) * -0.001f); }
	int32 GetContentInLiters() const { return FMath::RoundToInt(Content * 1000); }
	/** Negative when more than that is in it. */
	int32 GetAvailableSpaceInLiters() const { return FMath::RoundToInt(GetFreeSpace() * 1000); }

	/** Keeps what is too little for a float beside so much content, and adds it next time. */
	void AddContent(float volume)
	{
		const float added = volume + ContentBelowPrecision;
		const float sum = Content + added;
		ContentBelowPrecision = added - (sum - Content);
		Content = sum;
	}
	float GetFillFraction() const { return Content / MaxContent; }
	float GetFreeSpace() const { return (1 + MaxOverfillPct) * MaxContent - Content; }
	float GetTop() const { return LowElevation + Height; }
	float GetSurface() const { return LowElevation + GetFillFraction() * Height; }
	float GetCurrentAddedPressure() const { return AddedPressure * AddedPressureScale; }
	/** Empties it. Its shape stays. */
	void Reset();

	/** Its heights, as those of a pipe between two points. The radius in centimetres, like the points. */
	void SetUpAsPipe(const FVector& begin, const FVector& end, float pipeRadius);

	// What a step of the network needs fills one line of the processor's cache.

	/** In it, and what is too little for a float beside it. */
	alignas(PLATFORM_CACHE_LINE_SIZE) float Content = 0;
	float ContentBelowPrecision = 0;
	float MaxContent = 5;
	/** It takes so much more than that, which is what gives it pressure. */
	float MaxOverfillPct = 0.4f;
	float LowElevation = 0;
	/** Of the fluid in it, when it is just full. */
	float Height = 1;
	/** Of the fluid above a port that lets through all it can. */
	float FlowHeight = 1;
	float FlowLimit = DEFAULT_FLOW_LIMIT;
	/** Metres that a pump lifts, and whether it works. */
	float AddedPressure = 0;
	float AddedPressureScale = 1;
	/** Metres above the bottom; for gases 200 times how full it is. */
	float Pressure = 0;
	/** Of the fluid that stands above its bottom, in all boxes that are full with it. */
	float ColumnHeight = 0;
	/** Along its own direction, in and out. */
	float FlowThrough = 0;
	float FlowFill = 0;
	float FlowDrain = 0;
	int32 PressureGroup = INDEX_NONE;

	// For when the network is put together. Ports at or above the first one are at the top.

	float Elevation = 0;
	float HighElevation = 0;
	uint32 LastWalk = 0;

	// For those who look for mistakes; noted only while somebody does.

	int32 LastPressureGroup = INDEX_NONE;
	float LastPressureDelta = 0;
	float LastFlowLimit = 0;
	float LastMoveLimit = 0;
	bool DebugLogFlow = false;
};

template <>
struct TStructOpsTypeTraits<FFluidBox> : TStructOpsTypeTraitsBase2<FFluidBox>
{
	enum
	{
		WithSerializer = true,
		WithIdenticalViaEquality = true
	};
};

/** Few enough to need no memory of their own. */
using FPipeConnections = TArray<UQPPipeConnectionComponent*, TInlineAllocator<4>>;

UINTERFACE(meta = (CannotImplementInterfaceInBlueprint))
class VARNHOLT_API UQPFluidIntegrantInterface : public UInterface
{
	GENERATED_BODY()
};

/** A piece of a pipe network: whatever has a box for fluid. */
class VARNHOLT_API IQPFluidIntegrantInterface
{
	GENERATED_BODY()
public:
	/** Lives as long as the piece. */
	virtual FFluidBox* GetFluidBox() = 0;
	/** At least one. */
	virtual FPipeConnections GetPipeConnections() const = 0;
	/** The network carries another fluid, or none. Game thread, every machine. */
	virtual void OnFluidDescriptorSet() {}
};
