// Simulation of fluids. It uses only the prepared list of junctions, and accesses no other objects.

#include "Pipes/QPBuildablePipeline.h"
#include "Pipes/QPBuildablePipelinePump.h"
#include "Pipes/QPPipeConnectionComponent.h"
#include "Pipes/QPPipeNetwork.h"
#include "VarnholtLog.h"

static constexpr float GasPressure = 200;
/** Maximum fraction of a box that may leave through one junction in one step, so that four junctions cannot take more than its content. */
static constexpr float QuarterRule = 0.25f;

// Junctions

void AQPPipeNetwork::PrepareSimulation()
{
	if (Exchange(mNeedsUpdateListRebuild, false))
	{
		RebuildUpdateList();
		UpdateFluidDescriptor(mFluidDescriptor);
	}
	if (mPendingFluidDescriptor)
	{
		const TSubclassOf<UQPItemDescriptor> fluid = mPendingFluidDescriptor;
		mPendingFluidDescriptor = nullptr;
		UpdateFluidDescriptor(fluid);
	}
}

/**
 * Finds out whether `connection` is the input of a pump or valve. At this input, pumps ignore the fluid's pressure, and valves block
 * backflow.
 */
static void LookForPump(
	const UQPPipeConnectionComponent& connection, bool& inout_isInput, bool& out_ignoresPressure, bool& out_blocks)
{
	if (const AQPBuildablePipelinePump* const pump = Cast<AQPBuildablePipelinePump>(connection.GetOwner()))
	{
		inout_isInput = connection.GetPipeConnectionType() == EPipeConnectionType::PCT_CONSUMER;
		(pump->GetDesignHeadLift() > 0.0001f ? out_ignoresPressure : out_blocks) = inout_isInput;
	}
}

void AQPPipeNetwork::ForgetUpdateList()
{
	mUpdateList.Reset();
	mBoxes.Reset();
}

void AQPPipeNetwork::RebuildUpdateList()
{
	UE_LOG(LogPipes, Log, TEXT("RebuildUpdateList, rebuilding update list for network %i."), mPipeNetworkID);
	ForgetUpdateList();
	mDebugConnections.Reset();
	const auto pair = [](const FFluidBox* first, const FFluidBox* second)
	{
		return first < second ? TPair<const FFluidBox*, const FFluidBox*>(first, second)
							  : TPair<const FFluidBox*, const FFluidBox*>(second, first);
	};
	// Uses only the boxes of this network, because only their owners tell it when they are destroyed. A save may have put others into it.
	const auto isOwn = [this](const UQPPipeConnectionComponent* connection)
	{ return connection->GetPipeNetworkID() == mPipeNetworkID; };
	mFluidIntegrants.RemoveAll(
		[&isOwn](const IQPFluidIntegrantInterface* integrant) { return !isOwn(integrant->GetPipeConnections()[0]); });
	TSet<TPair<const FFluidBox*, const FFluidBox*>> joined;
	for (IQPFluidIntegrantInterface* const integrant : mFluidIntegrants)
	{
		const FPipeConnections connections = integrant->GetPipeConnections();
		check(connections.Num() > 0);
		mBoxes.Add(integrant->GetFluidBox());
		for (const UQPPipeConnectionComponent* const current : connections)
		{
			const UQPPipeConnectionComponent* const previous = current->GetPipeConnection();
			FPipeJunction junction;
			junction.CurrentBox = integrant->GetFluidBox();
			junction.PreviousBox =
				previous && previous->HasFluidIntegrant() && isOwn(previous->GetFluidIntegrant()->GetPipeConnections()[0])
					? previous->GetFluidIntegrant()->GetFluidBox()
					: nullptr;
			bool isKnown = false;
			joined.Add(pair(junction.PreviousBox, junction.CurrentBox), &isKnown);
			if (isKnown)
			{
				continue;
			}
			if (previous)
			{
				LookForPump(
					*previous, junction.bPumpOrValveInput, junction.bIgnorePreviousPressure, junction.bBlockPreviousToCurrent);
			}
			LookForPump(*current, junction.bPumpOrValveInput, junction.bIgnoreCurrentPressure, junction.bBlockCurrentToPrevious);
			const float elevation = float(current->GetComponentLocation().Z * 0.01);
			const auto getPortHeight = [elevation](const FFluidBox& box)
			{ return elevation >= box.Elevation ? box.HighElevation - box.LowElevation : 0; };
			junction.CurrentPortHeight = getPortHeight(*junction.CurrentBox);
			junction.PreviousPortHeight = junction.PreviousBox ? getPortHeight(*junction.PreviousBox) : 0;
			// Direction in which positive flow passes through each box: 1 away from the box's first connection, -1 toward it.
			junction.CurrentDirection = connections[0] == current ? 1 : -1;
			junction.PreviousDirection =
				junction.PreviousBox && previous->GetFluidIntegrant()->GetPipeConnections()[0] == previous ? -1 : 1;
			mUpdateList.Add(junction);
			mDebugConnections.Add(current);
		}
	}
	Debug_LogUpdateList();
}

// Simulation step

void AQPPipeNetwork::UpdateSimulation(float deltaSeconds, bool isWatched)
{
	mIsWatched = isWatched;
	// Loads data into the CPU cache in advance: the first junctions and all fluid boxes, which are spread over the memory.
	for (int32 index = 0; index < FMath::Min(mUpdateList.Num(), 8); ++index)
	{
		__builtin_prefetch(&mUpdateList[index], 1);
	}
	for (const FFluidBox* const box : mBoxes)
	{
		__builtin_prefetch(box, 1);
	}
	if (mFluidForm == EResourceForm::RF_LIQUID)
	{
		TickPhysics(deltaSeconds);
	}
	else if (mFluidForm == EResourceForm::RF_GAS)
	{
		TickPhysics_Gas(deltaSeconds);
	}
}

static void ForgetFlow(FFluidBox& box)
{
	box.FlowThrough = box.FlowFill = box.FlowDrain = 0;
}

static void UpdateContent(const FPipeJunction& junction)
{
	if (junction.PreviousBox)
	{
		junction.PreviousBox->AddContent(-junction.StepVolume);
		junction.CurrentBox->AddContent(junction.StepVolume);
	}
}

AQPPipeNetwork::FFlowResponse AQPPipeNetwork::GetFlowResponse(float gravity, float deltaSeconds) const
{
	return {mFlowFactor * gravity, mFlowFactor * 0.5f, deltaSeconds / mFlowInertia, 1 - deltaSeconds * mDamping};
}

/** Adds the effect of the pressure to the existing flow. Valves let fluid flow in one direction only. */
FORCEINLINE void AQPPipeNetwork::DriveFlow(const FPipeJunction& junction, FFlowStep& step, const FFlowResponse& response)
{
	const float delta = step.PreviousPressure - step.CurrentPressure;
	const bool isBlocked =
		junction.bPumpOrValveInput && (delta >= 0 ? junction.bBlockPreviousToCurrent : junction.bBlockCurrentToPrevious);
	step.Pressure = isBlocked ? 0 : delta;
	step.PressureTerm = response.PerPressure * step.Pressure;
	step.MomentumTerm = response.PerMomentum * junction.Flow * FMath::Abs(junction.Flow);
	step.Flow = ((step.PressureTerm + step.MomentumTerm) * response.Gain + junction.Flow) * response.Kept;
}

FORCEINLINE void AQPPipeNetwork::MoveContent(FPipeJunction& junction, const FFlowStep& step, float deltaSeconds)
{
	FFluidBox& previous = *junction.PreviousBox;
	FFluidBox& current = *junction.CurrentBox;
	const float volume = FMath::Clamp(step.Flow, -step.FlowLimit, step.FlowLimit) * deltaSeconds;
	const float room = FMath::Max((volume > 0 ? current : previous).GetFreeSpace(), 0.f);
	const float moveLimit = FMath::Min(step.Movable * QuarterRule, room);
	junction.StepVolume = FMath::Clamp(volume, -moveLimit, moveLimit);
	junction.Flow = junction.StepVolume / deltaSeconds;

	current.FlowThrough += junction.Flow * float(junction.CurrentDirection) * 0.5f;
	previous.FlowThrough += junction.Flow * float(junction.PreviousDirection) * 0.5f;
	FFluidBox& filled = junction.Flow >= 0 ? current : previous;
	FFluidBox& drained = junction.Flow >= 0 ? previous : current;
	filled.FlowFill += FMath::Abs(junction.Flow);
	drained.FlowDrain += FMath::Abs(junction.Flow);

	if (mIsWatched)
	{
		current.LastPressureDelta = step.Pressure;
		current.LastFlowLimit = step.FlowLimit;
		current.LastMoveLimit = moveLimit;
		if (previous.DebugLogFlow && current.DebugLogFlow)
		{
			Debug_LogFlow(junction, step);
		}
	}
}

// Liquids

void AQPPipeNetwork::TickPhysics(float deltaSeconds)
{
	const FFlowResponse response = GetFlowResponse(mGravity, deltaSeconds);
	bool isAnyFull = false;
	for (FFluidBox* const box : mBoxes)
	{
		box->Pressure = box->ColumnHeight = box->GetFillFraction() * box->Height;
		ForgetFlow(*box);
		isAnyFull |= box->Content >= box->MaxContent;
		if (mIsWatched)
		{
			box->LastPressureGroup = INDEX_NONE;
		}
	}
	if (isAnyFull)
	{
		UpdatePressureOfFullBoxes();
	}
	for (FPipeJunction& junction : mUpdateList)
	{
		if (!junction.PreviousBox)
		{
			continue;
		}
		const FFluidBox& previous = *junction.PreviousBox;
		const FFluidBox& current = *junction.CurrentBox;
		FFlowStep step;
		step.PreviousPressure =
			junction.bIgnorePreviousPressure ? 0 : FMath::Max(previous.Pressure - junction.PreviousPortHeight, 0.f);
		step.CurrentPressure =
			junction.bIgnoreCurrentPressure ? 0 : FMath::Max(current.Pressure - junction.CurrentPortHeight, 0.f);
		DriveFlow(junction, step, response);

		// `column` is the height of the liquid above the port. The lower it is, the less flows through the port.
		const FFluidBox& drained = step.Flow > 0 ? previous : current;
		const float port = step.Flow > 0 ? junction.PreviousPortHeight : junction.CurrentPortHeight;
		const float column = (drained.Content < drained.MaxContent ? drained.Pressure : drained.Height) - port;
		const float reach = port > 0.0001f ? FMath::Min(drained.Height - port, drained.FlowHeight) : drained.FlowHeight;
		const float openness = reach >= 0.0001f ? FMath::Clamp(column / reach, 0.f, 1.f) : 1;
		step.FlowLimit = FMath::Min(previous.FlowLimit, current.FlowLimit) * openness;
		step.Movable = FMath::Max(drained.Content - port / drained.Height * drained.MaxContent, 0.f);
		MoveContent(junction, step, deltaSeconds);
	}
	for (const FPipeJunction& junction : mUpdateList)
	{
		UpdateContent(junction);
	}
}

void AQPPipeNetwork::UpdatePressureOfFullBoxes()
{
	mPressureGroups.Reset();
	for (const FPipeJunction& junction : mUpdateList)
	{
		UpdatePressureGroups(junction);
	}
	for (const FPipeJunction& junction : mUpdateList)
	{
		if (junction.bPumpOrValveInput && junction.PreviousBox)
		{
			if (junction.bBlockCurrentToPrevious)
			{
				UpdatePropagatedPressure(*junction.PreviousBox, *junction.CurrentBox);
			}
			else if (junction.bBlockPreviousToCurrent)
			{
				UpdatePropagatedPressure(*junction.CurrentBox, *junction.PreviousBox);
			}
		}
	}
	for (FFluidBox* const box : mBoxes)
	{
		if (box->PressureGroup != INDEX_NONE)
		{
			UpdateGroupPressure(*box);
		}
	}
}

FORCEINLINE AQPPipeNetwork::FPipePressureGroup& AQPPipeNetwork::FindRoot(int32 group)
{
	check(group != INDEX_NONE);
	int32 root = group;
	while (mPressureGroups[root].Parent != INDEX_NONE)
	{
		root = mPressureGroups[root].Parent;
	}
	// Lets the group refer directly to its root, so that the next search is faster.
	if (root != group)
	{
		mPressureGroups[group].Parent = root;
	}
	return mPressureGroups[root];
}

FORCEINLINE void AQPPipeNetwork::UpdatePressureGroups(const FPipeJunction& junction)
{
	if (!junction.PreviousBox)
	{
		return;
	}
	FFluidBox& previous = *junction.PreviousBox;
	FFluidBox& current = *junction.CurrentBox;
	const bool isPreviousFull = previous.Content >= previous.MaxContent;
	const bool isCurrentFull = current.Content >= current.MaxContent;
	const auto raise = [](FPipePressureGroup& group, float pressureElevation, float elevation)
	{
		group.MaxPressureElevation = FMath::Max(group.MaxPressureElevation, pressureElevation);
		group.MaxElevation = FMath::Max(group.MaxElevation, elevation);
	};
	const auto ensureGroup = [this](FFluidBox& box)
	{
		if (box.PressureGroup == INDEX_NONE)
		{
			box.PressureGroup = mPressureGroups.AddDefaulted();
		}
	};
	if (isPreviousFull && isCurrentFull && !junction.bPumpOrValveInput)
	{
		if (current.PressureGroup == INDEX_NONE)
		{
			ensureGroup(previous);
			current.PressureGroup = previous.PressureGroup;
		}
		else if (previous.PressureGroup != INDEX_NONE)
		{
			FPipePressureGroup& target = FindRoot(current.PressureGroup);
			FPipePressureGroup& merged = FindRoot(previous.PressureGroup);
			if (&target != &merged)
			{
				raise(target, merged.MaxPressureElevation, merged.MaxElevation);
				merged.Parent = int32(&target - mPressureGroups.GetData());
			}
		}
		previous.PressureGroup = current.PressureGroup;
		FPipePressureGroup& group = FindRoot(current.PressureGroup);
		raise(group, current.GetTop() + current.GetCurrentAddedPressure(), current.GetTop());
		raise(group, previous.GetTop() + previous.GetCurrentAddedPressure(), previous.GetTop());
	}
	else if (isCurrentFull || isPreviousFull)
	{
		FFluidBox& full = isCurrentFull ? current : previous;
		const FFluidBox& other = isCurrentFull ? previous : current;
		ensureGroup(full);
		FPipePressureGroup& group = FindRoot(full.PressureGroup);
		raise(group, full.GetTop() + full.GetCurrentAddedPressure(), full.GetTop());
		raise(group, other.GetSurface(), other.GetSurface());
	}
}

void AQPPipeNetwork::UpdatePropagatedPressure(const FFluidBox& from, const FFluidBox& to)
{
	if (to.PressureGroup == INDEX_NONE)
	{
		return;
	}
	FPipePressureGroup& target = FindRoot(to.PressureGroup);
	if (from.PressureGroup == INDEX_NONE)
	{
		target.MaxElevation = FMath::Max(target.MaxElevation, from.GetSurface());
		return;
	}
	const FPipePressureGroup& source = FindRoot(from.PressureGroup);
	target.MaxElevation = FMath::Max(target.MaxElevation, source.MaxElevation);
	target.MaxPressureElevation = FMath::Max(target.MaxPressureElevation, source.MaxPressureElevation);
}

FORCEINLINE void AQPPipeNetwork::UpdateGroupPressure(FFluidBox& box)
{
	const FPipePressureGroup& group = FindRoot(box.PressureGroup);
	const float overfill =
		FMath::Clamp((box.GetFillFraction() - 1) / (FFluidBox::OVERFILL_USED_FOR_PRESSURE_PCT * box.MaxOverfillPct), 0.f, 1.f);
	box.Pressure =
		overfill * (group.MaxPressureElevation - box.LowElevation - box.Height) * FFluidBox::PRESSURE_LOSS + box.Height;
	box.ColumnHeight = group.MaxElevation - box.LowElevation;
	if (mIsWatched)
	{
		box.LastPressureGroup = box.PressureGroup;
	}
	box.PressureGroup = INDEX_NONE;
}

// Gases

void AQPPipeNetwork::TickPhysics_Gas(float deltaSeconds)
{
	// Passes 1 instead of the gravity, because the pressure of gases does not depend on it.
	const FFlowResponse response = GetFlowResponse(1, deltaSeconds);
	for (FFluidBox* const box : mBoxes)
	{
		box->Pressure = box->GetFillFraction() * GasPressure;
		box->ColumnHeight = 0;
		ForgetFlow(*box);
	}
	for (FPipeJunction& junction : mUpdateList)
	{
		if (!junction.PreviousBox)
		{
			continue;
		}
		const FFluidBox& previous = *junction.PreviousBox;
		const FFluidBox& current = *junction.CurrentBox;
		FFlowStep step;
		step.PreviousPressure = junction.bIgnorePreviousPressure ? 0 : previous.Pressure;
		step.CurrentPressure = junction.bIgnoreCurrentPressure ? 0 : current.Pressure;
		DriveFlow(junction, step, response);
		const FFluidBox& drained = step.Flow > 0 ? previous : current;
		step.FlowLimit = FMath::Min(drained.GetFillFraction(), 1.f) * FMath::Min(previous.FlowLimit, current.FlowLimit);
		step.Movable = FMath::Max(drained.Content, 0.f);
		MoveContent(junction, step, deltaSeconds);
	}
	for (const FPipeJunction& junction : mUpdateList)
	{
		UpdateContent(junction);
	}
}
