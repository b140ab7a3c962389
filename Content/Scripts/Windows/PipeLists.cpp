// List entries for the windows of tanks, pumps and valves.

#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "Items/QPItemDescriptor.h"
#include "ListEntries.h"
#include "Pipes/QPBuildablePipeline.h"
#include "Pipes/QPBuildablePipelinePump.h"
#include "Pipes/QPBuildablePipeReservoir.h"
#include "Pipes/QPPipeConnectionComponent.h"
#include "Player/QPInputLibrary.h"
#include "SampleListWindow.h"
#include "SampleMachineRequests.h"
#include "Troubles.h"

namespace
{
	constexpr float SecondsPerMinute = 60.f;

	void OfferFlush(USampleListWindow* window)
	{
		const auto flush = [window](bool isWholeNetwork)
		{
			window->Ask<USampleMachineRequests>()->Server_Flush(isWholeNetwork);
			window->Note(isWholeNetwork ? TEXT("All connected pipes were emptied")
										: TEXT("It was emptied. The display follows within some seconds"));
		};
		window->Add(window->GetNote().IsEmpty() ? FString(TEXT("Remove the fluid. It is lost")) : window->GetNote(),
			{{TEXT("Flush"), [=] { flush(false); }}, {TEXT("Flush all pipes"), [=] { flush(true); }}});
	}

	void ListTank(AQPBuildablePipeReservoir* tank, USampleListWindow* window)
	{
		const TSubclassOf<UQPItemDescriptor> fluid = tank->GetFluidDescriptor();
		if (!fluid)
		{
			// Does not show the tank's values, because they are smoothed and still fall for some seconds after a flush.
			window->Add(FString::Printf(TEXT("Empty. Stores up to %.0f m³ of any fluid"), tank->GetFluidContentMax()));
			return;
		}
		window->Add(FString::Printf(TEXT("%.0f of %.0f m³ %s. %.0f m³ per minute flow in, %.0f out"), tank->GetFluidContent(),
			tank->GetFluidContentMax(), *GetItemName(fluid), tank->GetFlowFill() * SecondsPerMinute,
			tank->GetFlowDrain() * SecondsPerMinute));
		OfferFlush(window);
	}

	/** Returns how full the connected pipe is, from 0 to 1. */
	float GetFilling(const UQPPipeConnectionComponentBase* end)
	{
		const UQPPipeConnectionComponentBase* const partner = end->GetConnection();
		const AQPBuildablePipeline* const pipe = partner ? Cast<AQPBuildablePipeline>(partner->GetOwner()) : nullptr;
		return pipe ? pipe->GetIndicatorContentPct() : 0.f;
	}

	/** Returns true if the pump is probably reversed, because it pumps from an empty pipe into a full one. */
	bool MayLookTheWrongWay(const AQPBuildablePipelinePump& pump)
	{
		constexpr float Full = 0.8f, Empty = 0.2f;
		float before = 1, behind = 0;
		for (const UQPPipeConnectionComponent* const end : pump.GetPipeConnections())
		{
			(end->GetPipeConnectionType() == EPipeConnectionType::PCT_PRODUCER ? behind : before) = GetFilling(end);
		}
		return behind > Full && before < Empty;
	}

	void ListPump(AQPBuildablePipelinePump* pump, USampleListWindow* window)
	{
		const FString flow =
			FString::Printf(TEXT("%.0f m³ per minute flow through"), pump->GetIndicatorFlow() * SecondsPerMinute);
		const bool isValve = pump->GetMaxHeadLift() <= 0;
		// Without power, a pump does not update its indicators.
		window->Add(isValve             ? flow
					: LacksPower(*pump) ? FString(TEXT("No power: it cannot lift fluids, and lets them only flow by themselves"))
										: flow + FString::Printf(TEXT(", lifted by %.0f of %.0f m"), pump->GetIndicatorHeadLift(),
													 pump->GetDesignHeadLift()));
		if (MayLookTheWrongWay(*pump))
		{
			window->Add(UQPInputLibrary::FormatStringWithInputActionNames(window->GetOwningPlayer(),
				INVTEXT("The pipe at its outlet is full, and the pipe at its inlet is empty. Maybe it faces the wrong way. Then "
						"rebuild it "
						"and rotate it with {BuildGun_ScrollUp}"),
				false)
							.ToString());
		}
		const float most = pump->GetDefaultFlowLimit();
		USampleListWindow::FChoice limit;
		limit.Caption = TEXT("Limit flow to");
		constexpr int32 NumSteps = 10;
		for (int32 step = 0; step <= NumSteps; ++step)
		{
			limit.Options.Add(step == NumSteps
								  ? FString(TEXT("no limit"))
								  : FString::Printf(TEXT("%g m³ per minute"), most * step / NumSteps * SecondsPerMinute));
		}
		limit.Chosen = pump->GetUserFlowLimit() < 0 ? NumSteps : FMath::RoundToInt(pump->GetFlowLimitPct() * NumSteps);
		limit.Choose = [=](int32 step)
		{ window->Ask<USampleMachineRequests>()->Server_SetFlowLimit(pump, step == NumSteps ? -1.f : most * step / NumSteps); };
		window->AddChoice(TEXT("Maximum flow"), MoveTemp(limit));
		bool hasFluid = false;
		pump->ForEachComponent<UQPPipeConnectionComponent>(
			false, [&hasFluid](const UQPPipeConnectionComponent* end) { hasFluid |= end->GetFluidDescriptor() != nullptr; });
		if (hasFluid)
		{
			OfferFlush(window);
		}
	}

	const FScriptBodyRegistration Tanks(TEXT("Tank.ListSettings"), MakeScriptBody(&ListTank));
	const FScriptBodyRegistration Pumps(TEXT("Pump.ListSettings"), MakeScriptBody(&ListPump));
}
