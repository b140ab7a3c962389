#include "AkAudioDevice.h"
#include "AkComponent.h"
#include "Buildables/QPColoredInstanceMeshProxy.h"
#include "ContentBench.h"
#include "Customization/QPFactoryCustomizationDescriptor.h"
#include "DisplayDebugHelpers.h"
#include "Engine/Canvas.h"
#include "Engine/Engine.h"
#include "GameFramework/GameModeBase.h"
#include "Pipes/QPBuildablePipeline.h"
#include "Pipes/QPBuildablePipelineFlowIndicator.h"
#include "Pipes/QPBuildablePipelinePump.h"
#include "Pipes/QPPipeConnectionComponent.h"
#include "Pipes/QPPipeSubsystem.h"
#include "SampleContent.h"
#include "TestWorld.h"
#include "UObject/ObjectIterator.h"
#include "VisualRecords.h"

#include <gtest/gtest.h>

// What players see and hear of pipes, and the debug displays for pipes

namespace
{
	/** A pump drives water around a square. The second pipe was built against the direction of the flow. */
	class ShownPipes : public testing::Test
	{
	protected:
		static constexpr float Frame = 1.f / 64;
		/** Pipes lie above the ground, because gauges need room. */
		static constexpr FVector Above{0, 0, 300};

		ShownPipes()
			: World({.Map = TEXT("FlatGround"), .GameMode = LoadSample<AGameModeBase>(TEXT("Framework/BP_GameMode"))})
			, Subsystem(AQPPipeSubsystem::Get(World))
		{
			Content.Write(TEXT("Loud.json"), R"({
				"Hum": { "type": "AkAudioEvent", "bEndless": true },
				"Rattle": { "type": "AkAudioEvent", "bEndless": true },
				"Calm": { "type": "AkAudioEvent" },
				"Engine": { "type": "AkAudioEvent", "bEndless": true },
				"EngineOff": { "type": "AkAudioEvent" },
				"Build_LoudPipe": { "parent": "/Game/Pipes/Build_WidePipe", "mSplineAudioEvent": "Hum",
					"mStartRattleSoundEvent": "Rattle", "mStopRattleSoundEvent": "Calm", "mUpdateSoundsTimerInterval": 0,
					"mFluidNames": [{ "ActualName": "water", "WwiseSafeName": "Wet" }] },
				"Build_LoudPump": { "parent": "/Game/Pipes/Build_PipeBooster", "mPowerConsumption": 0, "mMinimumStoppedTime": 0,
					"mPipelineEngineSound": "Engine", "mStopPipelineEngineSound": "EngineOff",
					"mPipelinePistonSound": "Hum" }
			})");
			Pump = World->SpawnActor<AQPBuildablePipelinePump>(
				LoadClass<AActor>(nullptr, TEXT("/Test/Build_LoudPump.Build_LoudPump_C")), Above, FRotator::ZeroRotator);
			const FVector corners[] = {{0, 0, 0}, {2000, 0, 0}, {2000, 2000, 0}, {0, 2000, 0}, {0, 0, 0}};
			UQPPipeConnectionComponentBase* last = Pump->GetPipeConnections()[1];
			for (int32 index = 0; index < 4; ++index)
			{
				const bool isReversed = index == 1;
				const FVector begin = corners[isReversed ? index + 1 : index];
				const FVector course = corners[isReversed ? index : index + 1] - begin;
				AQPBuildablePipeline* const pipe = World->SpawnActorDeferred<AQPBuildablePipeline>(
					LoadClass<AActor>(nullptr, TEXT("/Test/Build_LoudPipe.Build_LoudPipe_C")), FTransform(begin + Above));
				*pipe->GetMutableSplinePointData() = {{FVector::ZeroVector, course, course}, {course, course, course}};
				(isReversed ? pipe->GetConnection1() : pipe->GetConnection0())->SetConnection(last);
				last = isReversed ? pipe->GetConnection0() : pipe->GetConnection1();
				if (index == 3)
				{
					last->SetConnection(Pump->GetPipeConnections()[0]);
				}
				pipe->FinishSpawning(FTransform(begin + Above));
				pipe->GetFluidBox()->Content = pipe->GetFluidBox()->MaxContent;
				Pipes.Add(pipe);
			}
			World.Step(Frame);
			Subsystem->TrySetNetworkFluidDescriptor(
				Pump->GetPipeConnections()[0]->GetPipeNetworkID(), LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_Water")));
		}

		const FContentFolder Content{TEXT("/Test/")};
		FTestWorld World;
		AQPPipeSubsystem* Subsystem;
		AQPBuildablePipelinePump* Pump;
		TArray<AQPBuildablePipeline*> Pipes;
	};
}

TEST_F(ShownPipes, FlowIndicatorsAgreeAroundARing)
{
	for (const AQPBuildablePipeline* const pipe : Pipes)
	{
		ASSERT_TRUE(pipe->GetFlowIndicator());
		IQPSignificanceInterface::Execute_GainedSignificance(pipe->GetFlowIndicator());
	}
	World.Step(Frame, 64 * 20);
	const float flow = Pipes[0]->GetIndicatorFlowPct();
	EXPECT_GT(flow, 0.3f);
	for (int32 index = 0; index < Pipes.Num(); ++index)
	{
		const UQPColoredInstanceMeshProxy* const gauge =
			Pipes[index]->GetFlowIndicator()->FindComponentByClass<UQPColoredInstanceMeshProxy>();
		EXPECT_NEAR(Pipes[index]->GetIndicatorContentPct(), gauge->GetShownValue(12), 0.05f) << index;
		EXPECT_NEAR(index == 1 ? -flow : flow, gauge->GetShownValue(13), 0.05f) << index;
		EXPECT_GT(gauge->GetShownValue(16), gauge->GetShownValue(14)) << "blue, not red";
	}

	FFactoryCustomizationData paint;
	paint.SwatchDesc = LoadSample<UQPFactoryCustomizationDescriptor_Swatch>(TEXT("Building/Swatch_Red"));
	Pipes[0]->SetCustomizationData_Native(paint, false);
	EXPECT_EQ(Pipes[0]->GetFlowIndicator()->GetCustomizationData_Native().SwatchDesc, paint.SwatchDesc);
}

TEST_F(ShownPipes, SoundsDependOnTheFluid)
{
	const auto numberOf = [](const TCHAR* name, const TCHAR* state = nullptr)
	{
		int32 count = 0;
		for (const FAkRecord& record : FAkAudioDevice::Get()->GetRecords())
		{
			count += record.Name == name && (!state || record.State == state);
		}
		return count;
	};
	ASSERT_TRUE(FAkAudioDevice::Get());
	FAkAudioDevice::Get()->ClearRecords();
	IQPSignificanceInterface::Execute_GainedSignificance(Pipes[0]);
	IQPSignificanceInterface::Execute_GainedSignificance(Pump);
	World.Step(Frame, 64 * 20);
	EXPECT_EQ(1, numberOf(TEXT("Pipeline_Fluid_Type"), TEXT("Wet")));
	EXPECT_GE(numberOf(TEXT("RTPC_Pipeline_Content")), 1);
	EXPECT_GE(numberOf(TEXT("RTPC_Pipeline_Flow")), 1);
	EXPECT_EQ(1, numberOf(TEXT("Rattle")));
	EXPECT_EQ(0, numberOf(TEXT("Calm")));
	EXPECT_EQ(1, numberOf(TEXT("Engine")));
	EXPECT_GE(numberOf(TEXT("RTPC_Pipeline_Pump_Headlift")), 3);

	Pump->SetUserFlowLimit(0);
	World.Step(Frame, 64 * 20);
	EXPECT_GE(numberOf(TEXT("Calm")), 1);
	EXPECT_EQ(numberOf(TEXT("Rattle")), numberOf(TEXT("Calm"))) << "it may swing for a while";
	EXPECT_EQ(1, numberOf(TEXT("EngineOff")));

	Pump->Destroy();
	for (TObjectIterator<UAkComponent> source; source; ++source)
	{
		const bool isPlaying = source->GetWorld() == World && source->HasActiveEvents();
		EXPECT_TRUE(!isPlaying || source->GetOwner() == Pipes[0]) << "the pump is gone";
	}
}

TEST_F(ShownPipes, DebugViewsShowPressureAndFlow)
{
	const struct
	{
		const TCHAR* Category;
		const TCHAR* Text;
		/** Debug shape that is drawn in the world for each connection. Null if there is none. */
		const TCHAR* Shape;
	} views[] = {
		{TEXT("PipeNetworks"), TEXT("Integrants 5, Update List 5"), nullptr},
		{TEXT("PipeProbing"), TEXT("Pressure Delta"), nullptr},
		{TEXT("PipeDetails"), TEXT("Visualization: Text"), TEXT("String")},
		{TEXT("PipePressure"), TEXT("Red: MAX OVERFILL"), TEXT("Sphere")},
		{TEXT("PipePressureGroups"), TEXT("Black: No group"), TEXT("Sphere")},
		{TEXT("PipeDeltaPressure"), TEXT("White: No delta"), TEXT("Sphere")},
		{TEXT("PipeFlow"), TEXT("White: 0 %"), TEXT("Sphere")},
		{TEXT("PipeMoveToOverfillRatio"), TEXT("Green: > 2"), TEXT("Sphere")},
	};
	Subsystem->Debug_AddProbedFluidIntegrant(Pipes[0]);
	World.Step(Frame, 64);
	for (const auto& view : views)
	{
		VisualRecords::Clear();
		UCanvas* const canvas = NewObject<UCanvas>(World);
		canvas->DisplayDebugManager.Initialize(canvas, UEngine::GetSmallFont(), FVector2D(4, 50));
		float lineHeight = 0;
		float place = 0;
		Subsystem->DisplayDebug(canvas, FDebugDisplayInfo({view.Category}, {}), lineHeight, place);
		EXPECT_TRUE(
			canvas->GetTexts().ContainsByPredicate([&view](const FCanvasText& line) { return line.Text.Contains(view.Text); }))
			<< FString(view.Category);
		int32 numShapes = 0;
		for (const FVisualRecord& record : VisualRecords::Get())
		{
			numShapes += record.Kind == EVisualRecord::DebugShape && record.World == World;
			EXPECT_TRUE(record.Kind != EVisualRecord::DebugShape || (view.Shape && record.Name == view.Shape))
				<< FString(view.Category);
		}
		EXPECT_EQ(view.Shape ? 5 : 0, numShapes) << FString(view.Category);
	}
}
