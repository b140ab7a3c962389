// Debug output of the pipe subsystem

#include "DisplayDebugHelpers.h"
#include "Engine/Canvas.h"
#include "Engine/Engine.h"
#include "Misc/CoreGlobals.h"
#include "Pipes/QPPipeConnectionComponent.h"
#include "Pipes/QPPipeNetwork.h"
#include "Pipes/QPPipeSubsystem.h"

namespace
{
	struct FVisualization
	{
		const TCHAR* Category;
		EDebugPipeVisualization Mode;
		TArray<const TCHAR*> Legend;
	};

	const TArray<FVisualization>& GetVisualizations()
	{
		static const TArray<FVisualization> visualizations = {
			{TEXT("PipeDetails"), EDebugPipeVisualization::Text, {TEXT("Visualization: Text")}},
			{TEXT("PipePressure"), EDebugPipeVisualization::Pressure,
				{TEXT("Visualization: Pressure (Overfill)"), TEXT("White: 0 - 100 %"), TEXT("Yellow: 100 - P %"),
					TEXT("Orange: P - MAX OVERFILL %"), TEXT("Red: MAX OVERFILL"),
					TEXT("P: The point at which maximum pressure is achieved.")}},
			{TEXT("PipePressureGroups"), EDebugPipeVisualization::PressureGroups,
				{TEXT("Visualization: Pressure Groups"), TEXT("Black: No group")}},
			{TEXT("PipeDeltaPressure"), EDebugPipeVisualization::DeltaPressure,
				{TEXT("Visualization: Delta Pressure"), TEXT("White: No delta"), TEXT("Red: +"), TEXT("Green: -")}},
			{TEXT("PipeFlow"), EDebugPipeVisualization::Flow,
				{TEXT("Visualization: Pipe Flow"), TEXT("White: 0 %"), TEXT("Yellow: 0 - 50 %"), TEXT("Orange: 50 - 100 %"),
					TEXT("Red: 100 %")}},
			{TEXT("PipeMoveToOverfillRatio"), EDebugPipeVisualization::MoveToOverfillRatio,
				{TEXT("Visualization: Pipe Move To Overfill Ratio"), TEXT("Green: > 2"), TEXT("Yellow: 2 - 1.5"),
					TEXT("Orange: 1.5 - 1"), TEXT("Red: < 1")}}};
		return visualizations;
	}
}

void AQPPipeSubsystem::DisplayDebug(UCanvas* canvas, const FDebugDisplayInfo& info, float& yl, float& yPos)
{
	if (info.IsDisplayOn(TEXT("PipeNetworks")))
	{
		Debug_DisplayNetworks(canvas);
	}
	if (info.IsDisplayOn(TEXT("PipeProbing")))
	{
		Debug_DisplayProbes(canvas);
	}
	const FVisualization* const chosen = GetVisualizations().FindByPredicate(
		[&info](const FVisualization& visualization) { return info.IsDisplayOn(visualization.Category); });
	if (!chosen)
	{
		return;
	}
	mUnwatchedFrame = GFrameCounter + 2;
	for (const TCHAR* const line : chosen->Legend)
	{
		canvas->DisplayDebugManager.DrawString(line);
	}
	if (mDisplayDebugNetworkList.IsEmpty())
	{
		for (const auto& [id, network] : mNetworks)
		{
			network->Debug_PipeVisualization(chosen->Mode);
		}
	}
	for (const AQPPipeNetwork* const network : mDisplayDebugNetworkList)
	{
		if (IsValid(network))
		{
			network->Debug_PipeVisualization(chosen->Mode);
		}
	}
}

void AQPPipeSubsystem::Debug_DisplayNetworks(UCanvas* canvas) const
{
	FDisplayDebugManager& lines = canvas->DisplayDebugManager;
	lines.DrawString(GetName());
	lines.DrawString(FString::Printf(TEXT("Number of networks: %i"), mNetworks.Num()));
	lines.DrawString(FString::Printf(TEXT("ID counter: %i"), mIDCounter));
	lines.DrawString(TEXT("Networks"));
	for (const auto& [id, network] : mNetworks)
	{
		lines.DrawString(FString::Printf(TEXT("Network ID %i"), id));
		network->Debug_DisplayDetails(canvas, 8);
	}
}

void AQPPipeSubsystem::Debug_AddToDisplayDebugList(int32 networkID)
{
	if (AQPPipeNetwork* const network = FindPipeNetwork(networkID))
	{
		mDisplayDebugNetworkList.Add(network);
	}
}

// Probes: pipes and tanks whose values are drawn over time

void AQPPipeSubsystem::Debug_AddProbedFluidIntegrant(IQPFluidIntegrantInterface* fluidIntegrant)
{
	mProbedFluidIntegrants.AddDefaulted_GetRef().Integrant = Cast<UObject>(fluidIntegrant);
}

void AQPPipeSubsystem::Debug_RemoveProbedFluidIntegrant(IQPFluidIntegrantInterface* fluidIntegrant)
{
	mProbedFluidIntegrants.RemoveAll(
		[object = Cast<UObject>(fluidIntegrant)](const FPipeProbe& probe) { return probe.Integrant == object; });
}

void AQPPipeSubsystem::FPipeSeries::Add(float value)
{
	constexpr int32 MaxSamples = 600;
	Samples.Insert(value, 0);
	Samples.SetNum(FMath::Min(Samples.Num(), MaxSamples));
}

void AQPPipeSubsystem::Debug_ProbeIntegrants()
{
	for (FPipeProbe& probe : mProbedFluidIntegrants)
	{
		IQPFluidIntegrantInterface* const integrant = Cast<IQPFluidIntegrantInterface>(probe.Integrant.Get());
		if (!integrant)
		{
			continue;
		}
		const FFluidBox& box = *integrant->GetFluidBox();
		const auto sample = [&probe](int32 index, float value, float min, float max)
		{
			FPipeSeries& series = probe.Series[index];
			series.Add(value);
			series.Min = min;
			series.Max = max;
			series.Lines.Reset();
			return &series.Lines;
		};
		int32 numConnected = 0;
		for (const UQPPipeConnectionComponent* const connection : integrant->GetPipeConnections())
		{
			numConnected += connection->IsConnected();
		}
		const int32 numWays = FMath::Max(numConnected - 1, 1);
		const float mostFlow = float(numWays) * box.FlowLimit;
		for (int32 index = 0; index < 2; ++index)
		{
			auto* const lines = sample(index, index == 0 ? box.FlowThrough : box.LastFlowLimit, -mostFlow, mostFlow);
			for (int32 way = -numWays; way <= numWays; ++way)
			{
				lines->Emplace(float(way) * box.FlowLimit, FLinearColor::Yellow);
			}
			constexpr float Step = 2.5f;
			for (float line = -mostFlow; 0.4f * mostFlow >= 2 && line <= mostFlow; line += Step)
			{
				lines->Emplace(line, FLinearColor(0.1f, 0.1f, 0.1f));
			}
		}
		auto* lines = sample(2, box.Content, 0, (1 + box.MaxOverfillPct) * box.MaxContent);
		lines->Emplace((1 + FFluidBox::OVERFILL_USED_FOR_PRESSURE_PCT * box.MaxOverfillPct) * box.MaxContent, FLinearColor::Red);
		lines->Emplace(box.MaxContent, FLinearColor::Yellow);
		const float mostPressure = FMath::CeilToFloat(0.4f * box.Height) * 5;
		lines = sample(3, box.Pressure, 0, mostPressure);
		lines->Emplace(2 * box.Height, FLinearColor::Red);
		lines->Emplace(box.Height, FLinearColor::Yellow);
		sample(4, box.LastPressureDelta, -mostPressure, mostPressure)->Emplace(box.Height, FLinearColor::Yellow);
		sample(5, box.LastPressureGroup >= 0 ? 0.9f : 0.f, 0, 1);
	}
}

void AQPPipeSubsystem::FPipeSeries::Draw(UCanvas* canvas, const TCHAR* title, const FVector2D& position) const
{
	const FVector2D size(200, 150);
	const auto getHeight = [&](float value)
	{ return position.Y + size.Y * double(1 - FMath::Clamp((value - Min) / FMath::Max(Max - Min, 0.0001f), 0.f, 1.f)); };
	canvas->K2_DrawBox(position, size);
	canvas->DrawText(GEngine->GetSmallFont(), title, float(position.X), float(position.Y));
	for (const auto& [value, color] : Lines)
	{
		canvas->K2_DrawLine(FVector2D(position.X, getHeight(value)), FVector2D(position.X + size.X, getHeight(value)), 1, color);
	}
	const double step = size.X / 600;
	for (int32 index = 1; index < Samples.Num(); ++index)
	{
		canvas->K2_DrawLine(FVector2D(position.X + step * (index - 1), getHeight(Samples[index - 1])),
			FVector2D(position.X + step * index, getHeight(Samples[index])));
	}
}

void AQPPipeSubsystem::Debug_DisplayProbes(UCanvas* canvas) const
{
	static const TCHAR* const titles[FPipeProbe::NumSeries] = {
		TEXT("Flow"), TEXT("Flow Limits"), TEXT("Content"), TEXT("Pressure"), TEXT("Pressure Delta"), TEXT("Pressure Group")};
	FDisplayDebugManager& lines = canvas->DisplayDebugManager;
	lines.DrawString(GetName());
	if (mProbedFluidIntegrants.IsEmpty())
	{
		lines.DrawString(TEXT("No pipes probed."));
	}
	for (const FPipeProbe& probe : mProbedFluidIntegrants)
	{
		if (!probe.Integrant.IsValid())
		{
			continue;
		}
		lines.DrawString(probe.Integrant->GetName());
		for (int32 index = 0; index < FPipeProbe::NumSeries; ++index)
		{
			probe.Series[index].Draw(canvas, titles[index], FVector2D(lines.GetXPos() + 210 * float(index), lines.GetYPos()));
		}
		lines.ShiftYDrawPosition(160);
	}
}
