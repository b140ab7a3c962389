// Debug output of a network

#include "Buildables/QPBuildable.h"
#include "DrawDebugHelpers.h"
#include "Engine/Canvas.h"
#include "Engine/Engine.h"
#include "GameFramework/PlayerController.h"
#include "Pipes/QPPipeConnectionComponent.h"
#include "Pipes/QPPipeNetwork.h"
#include "VarnholtLog.h"

static const TCHAR* GetTypeName(EPipeConnectionType type)
{
	switch (type)
	{
	case EPipeConnectionType::PCT_ANY:
		return TEXT("Any");
	case EPipeConnectionType::PCT_CONSUMER:
		return TEXT("Cons");
	case EPipeConnectionType::PCT_PRODUCER:
		return TEXT("Prod");
	case EPipeConnectionType::PCT_SNAP_ONLY:
		return TEXT("Snap");
	default:
		return TEXT("Invalid");
	}
}

static FString DescribeSide(const UQPPipeConnectionComponent* connection)
{
	return connection ? FString::Printf(TEXT("(%s) %s"), GetTypeName(connection->GetPipeConnectionType()),
							*GetFullNameSafe(connection->GetOwner()))
					  : FString(TEXT("None"));
}

FString AQPPipeNetwork::Debug_GetName(const FPipeJunction& junction) const
{
	const UQPPipeConnectionComponent* const connection = mDebugConnections[int32(&junction - mUpdateList.GetData())];
	return FString::Printf(TEXT("%s @ ID %i"), *connection->GetOwner()->GetName(), connection->GetPipeNetworkID());
}

void AQPPipeNetwork::Debug_LogUpdateList() const
{
	if (!UE_LOG_ACTIVE(LogPipes, Verbose))
	{
		return;
	}
	UE_LOG(LogPipes, Verbose, TEXT("============== IMIGRANT LIST ================="));
	for (IQPFluidIntegrantInterface* const integrant : mFluidIntegrants)
	{
		UE_LOG(LogPipes, Verbose, TEXT("%s"), *GetFullNameSafe(Cast<UObject>(integrant)));
	}
	UE_LOG(LogPipes, Verbose, TEXT("=============================================="));
	UE_LOG(LogPipes, Verbose, TEXT("First Integrant: %s"), *GetFullNameSafe(Cast<UObject>(GetFirstFluidIntegrant())));
	UE_LOG(LogPipes, Verbose, TEXT("================ UPDATE LIST ================="));
	for (int32 index = 0; index < mUpdateList.Num(); ++index)
	{
		const UQPPipeConnectionComponent* const current = mDebugConnections[index];
		UE_LOG(LogPipes, Verbose, TEXT("%s {previous: %s, current: %s}"), *Debug_GetName(mUpdateList[index]),
			*DescribeSide(current->GetPipeConnection()), *DescribeSide(current));
	}
	UE_LOG(LogPipes, Verbose, TEXT("=============================================="));
}

void AQPPipeNetwork::Debug_LogFlow(const FPipeJunction& junction, const FFlowStep& step) const
{
	const FFluidBox& previous = *junction.PreviousBox;
	const FFluidBox& current = *junction.CurrentBox;
	UE_LOG(LogPipes, Verbose, TEXT("============== %s =============="), *Debug_GetName(junction));
	UE_LOG(LogPipes, Verbose, TEXT("FLOWS:\t\t%.2f, %.2f, %.2f, %.2f, %.2f, %.2f"), junction.Flow,
		FMath::Clamp(step.Flow, -step.FlowLimit, step.FlowLimit), step.FlowLimit, current.LastMoveLimit, step.PressureTerm,
		step.MomentumTerm);
	UE_LOG(LogPipes, Verbose, TEXT("COLUMNS:\t%.2f, %.2f, %.2f, %d, %d, %d, %d, %d"), step.PreviousPressure, step.CurrentPressure,
		step.Pressure, junction.bPumpOrValveInput, junction.bIgnorePreviousPressure, junction.bIgnoreCurrentPressure,
		junction.bBlockCurrentToPrevious, junction.bBlockPreviousToCurrent);
	UE_LOG(LogPipes, Verbose, TEXT("Z:\t\t\t%.2f, %.2f, %.2f, %.2f, %.2f, %.2f"), current.Elevation, current.LowElevation,
		current.HighElevation, previous.Elevation, previous.LowElevation, previous.HighElevation);
	UE_LOG(LogPipes, Verbose, TEXT("HEIGHTS:\t%.2f, %.2f, %.2f, %.2f, %.2f, %.2f, %.2f, %.2f"), junction.PreviousPortHeight,
		junction.CurrentPortHeight, current.Height, current.FlowHeight, current.Height - junction.CurrentPortHeight,
		previous.Height, previous.FlowHeight, previous.Height - junction.PreviousPortHeight);
	UE_LOG(LogPipes, Verbose, TEXT("CONTENTS:\t%.2f, %.2f, %.2f, %.2f, %.2f, %.2f"), current.Content, current.MaxContent,
		previous.Content, previous.MaxContent, current.MaxOverfillPct, previous.MaxOverfillPct);
}

void AQPPipeNetwork::Debug_DisplayDetails(UCanvas* canvas, float indent) const
{
	canvas->DisplayDebugManager.DrawString(FString::Printf(TEXT("Integrants %i, Update List %i, Type '%s'"),
											   mFluidIntegrants.Num(), mUpdateList.Num(), *GetNameSafe(mFluidDescriptor)),
		indent);
}

static FColor ChooseColor(EDebugPipeVisualization mode, const FFluidBox& box)
{
	const FColor orange(255, 128, 0);
	const auto choose = [&](float value, float yellowFrom, float orangeFrom, float redFrom) {
		return value >= redFrom ? FColor::Red : value > orangeFrom ? orange : value > yellowFrom ? FColor::Yellow : FColor::White;
	};
	switch (mode)
	{
	case EDebugPipeVisualization::Pressure:
		return choose(
			box.GetFillFraction(), 1, 1 + box.MaxOverfillPct * FFluidBox::OVERFILL_USED_FOR_PRESSURE_PCT, 1 + box.MaxOverfillPct);
	case EDebugPipeVisualization::PressureGroups:
		return box.LastPressureGroup == INDEX_NONE ? FColor::Black
												   : FLinearColor::MakeRandomSeededColor(box.LastPressureGroup).ToFColor(true);
	case EDebugPipeVisualization::DeltaPressure:
		return box.LastPressureDelta > 0 ? FColor::Red : box.LastPressureDelta < 0 ? FColor::Green : FColor::White;
	case EDebugPipeVisualization::Flow:
		return choose(FMath::Abs(box.FlowThrough) / box.FlowLimit, 0, 0.5f, 1);
	case EDebugPipeVisualization::MoveToOverfillRatio:
	{
		// Shows how many steps at full flow would fill the overfill volume. If there are few, the flow may oscillate.
		const float ratio = box.MaxOverfillPct * box.MaxContent / FMath::Max(box.LastMoveLimit, 0.0001f);
		return ratio > 2 ? FColor::Green : ratio > 1.5f ? FColor::Yellow : ratio > 1 ? orange : FColor::Red;
	}
	default:
		return FColor::White;
	}
}

void AQPPipeNetwork::Debug_PipeVisualization(EDebugPipeVisualization mode) const
{
	constexpr double Readable = 5000;
	FVector view = FVector::ZeroVector;
	if (const APlayerController* const player = GEngine->GetFirstLocalPlayerController(GetWorld()))
	{
		FRotator rotation;
		player->GetPlayerViewPoint(view, rotation);
	}
	for (int32 index = 0; index < mUpdateList.Num(); ++index)
	{
		const FPipeJunction& junction = mUpdateList[index];
		const FFluidBox& box = *junction.CurrentBox;
		const AQPBuildable* const building = Cast<AQPBuildable>(mDebugConnections[index]->GetOwner());
		const FVector place =
			building ? building->GetCachedBounds().GetCenter() : mDebugConnections[index]->GetComponentLocation();
		if (mode != EDebugPipeVisualization::Text)
		{
			DrawDebugSphere(GetWorld(), place, 100, 12, ChooseColor(mode, box));
			continue;
		}
		const float fill = box.GetFillFraction();
		const FVector above = place + FVector(0, 0, FMath::Min(fill, 1.f) * 50);
		if (FVector::DistSquared(above, view) >= FMath::Square(Readable))
		{
			continue;
		}
		FString text = FString::Printf(TEXT("%s\nC: %.1f %% (%.1f/%.1f)\nFlow (Through, Fill, Drain): %.1f (%.1f, %.1f, %.1f)\n"),
			*Debug_GetName(junction), fill * 100, box.Content, box.MaxContent, junction.Flow, box.FlowThrough, box.FlowFill,
			box.FlowDrain);
		text += FString::Printf(TEXT("H: %.1f\nZ/HZ-LZ=dZ/coZ/poZ: %.1f/%.1f-%.1f=%.1f/%.1f/%.1f\nDP: %.4f\n"), box.Height,
			box.Elevation, box.HighElevation, box.LowElevation, box.HighElevation - box.LowElevation, junction.CurrentPortHeight,
			junction.PreviousPortHeight, box.LastPressureDelta);
		text += FString::Printf(TEXT("[G] P+(A * T): [%i] %.1f+ (%.0f * %.0f)\n\n[ %s ]"), box.LastPressureGroup, box.Pressure,
			box.AddedPressure, box.AddedPressureScale, *GetNameSafe(mFluidDescriptor));
		DrawDebugString(GetWorld(), above, text);
	}
}
