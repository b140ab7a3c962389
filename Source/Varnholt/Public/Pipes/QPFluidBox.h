#pragma once

#include "CoreMinimal.h"
#include "UObject/Interface.h"
#include "UObject/StructTraits.h"
#include "QPFluidBox.generated.h"

class UQPPipeConnectionComponent;

/**
 * Fluid storage of one pipe, tank or port. A port is the connection of a machine to a pipe. Volumes are in cubic meters, heights in meters,
 * and flows in cubic meters per second.
 *
 * The owner defines the shape of the box. The pipe network moves fluid between the box and its neighbors, and stores the flows and
 * pressures of the last step in the box. No lock is needed, because networks run their steps before the factory tick.
 */
USTRUCT()
struct VARNHOLT_API FFluidBox
{
	GENERATED_BODY()
public:
	static constexpr float DEFAULT_FLOW_LIMIT = 10;
	/** Smallest volume of a box. Smaller boxes would make the flow oscillate. */
	static constexpr float MINIMUM_VOLUME = 5;

	// Tuning values for all worlds of the process. Change them only between two simulation steps of the pipe networks.

	/** The pressure rises until the overfill reaches this fraction of its maximum (see MaxOverfillPct). */
	static float OVERFILL_USED_FOR_PRESSURE_PCT;
	static float PRESSURE_LOSS;

	bool operator==(const FFluidBox& other) const { return FMath::Abs(Content - other.Content) <= 1e-8f; }
	/** Serializes only the amount of fluid, and only in saves. */
	bool Serialize(FArchive& archive);

	// Inventories count in liters. Callers have to check the content or the free space first.

	void AddContentInLiters(int32 liters) { AddContent(float(liters) * 0.001f); }
	void RemoveContentInLiters(int32 liters) { AddContent(float(liters) * -0.001f); }
	int32 GetContentInLiters() const { return FMath::RoundToInt(Content * 1000); }
	/** Returns the volume that still fits into the box. Negative if the box contains more than its limit. */
	int32 GetAvailableSpaceInLiters() const { return FMath::RoundToInt(GetFreeSpace() * 1000); }

	/** Adds or removes a volume, in cubic meters. The rounding error is included in the next call. */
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
	/** Empties the box, but keeps its shape. */
	void Reset();

	/** Sets all elevations and heights for a pipe between two points. Points and radius are in cm. */
	void SetUpAsPipe(const FVector& begin, const FVector& end, float pipeRadius);

	// Members that each simulation step of a pipe network needs. They fill one cache line.

	/** Current amount of fluid, and the rounding error of the last addition (see AddContent) */
	alignas(PLATFORM_CACHE_LINE_SIZE) float Content = 0;
	float ContentBelowPrecision = 0;
	float MaxContent = 5;
	/** Overfill: fraction of MaxContent that the box can hold in addition to MaxContent. The overfill creates pressure. */
	float MaxOverfillPct = 0.4f;
	float LowElevation = 0;
	/** Height of the fluid when the box is exactly full. */
	float Height = 1;
	/** A port reaches its full flow when the fluid stands at least this high above the port. */
	float FlowHeight = 1;
	float FlowLimit = DEFAULT_FLOW_LIMIT;
	/** For pumps and output ports: additional height to which they can raise the fluid (head lift), in meters. Otherwise 0. */
	float AddedPressure = 0;
	/** Factor on AddedPressure: 1 while the pump works, otherwise 0. */
	float AddedPressureScale = 1;
	/** Pressure, as the height of an equivalent fluid column above the bottom, in meters. For gases, proportional to the fill fraction. */
	float Pressure = 0;
	/** Height of the fluid above the bottom of this box, in meters. Includes higher boxes that are connected through full boxes. */
	float ColumnHeight = 0;
	/** Flow through the box. Positive if the fluid enters through the first connection, and negative if it leaves through it. */
	float FlowThrough = 0;
	/** Total flow into the box, through all its connections. */
	float FlowFill = 0;
	/** Total flow out of the box, through all its connections. */
	float FlowDrain = 0;
	int32 PressureGroup = INDEX_NONE;

	// Used when the network is built. Connections below Elevation count as being at LowElevation, all others at HighElevation. LastWalk is
	// the last search that reached this box.

	float Elevation = 0;
	float HighElevation = 0;
	uint32 LastWalk = 0;

	// For debugging, updated only while debug information about pipes is shown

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

/** Connections of a building in a pipe network. Allocated inline, because most buildings have few. */
using FPipeConnections = TArray<UQPPipeConnectionComponent*, TInlineAllocator<4>>;

UINTERFACE(meta = (CannotImplementInterfaceInBlueprint))
class VARNHOLT_API UQPFluidIntegrantInterface : public UInterface
{
	GENERATED_BODY()
};

/** Anything in a pipe network that contains fluid: pipes, tanks, pumps and machine ports. Comments call them fluid integrants. */
class VARNHOLT_API IQPFluidIntegrantInterface
{
	GENERATED_BODY()
public:
	/** Returns the fluid box of this object. The box exists as long as the object itself. */
	virtual FFluidBox* GetFluidBox() = 0;
	/** Returns at least one connection. */
	virtual FPipeConnections GetPipeConnections() const = 0;
	/** Called when the network's fluid changes or is gone. Game thread, on server and clients. */
	virtual void OnFluidDescriptorSet() {}
};
