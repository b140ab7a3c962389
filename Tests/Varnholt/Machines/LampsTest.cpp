#include "../Players/JoinedPlayers.h"

#include "Customization/QPFactoryCustomizationData.h"
#include "Decor/QPBuildableLightsControlPanel.h"
#include "Decor/QPLightSourceClipboard.h"
#include "Engine/NetConnection.h"
#include "Environment/QPTimeOfDaySubsystem.h"
#include "Framework/QPGameState.h"
#include "Power/QPPowerConnectionComponent.h"
#include "Power/QPPowerInfoComponent.h"
#include "Settings/QPBuildableLightSettings.h"
#include "UObject/Property.h"

#include <limits>

namespace
{
	/** A generator, a light control panel, and two lamps connected to it. */
	class Lamps : public FJoinedPlayersTest
	{
	protected:
		Lamps()
		{
			Plant->FindComponentByClass<UQPPowerInfoComponent>()->SetBaseProduction(10);
			FindPort(Plant, TEXT("Power"))->AddHiddenConnection(FindPort(Panel, TEXT("UpstreamConnection")));
			for (const AQPBuildableLightSource* const lamp : {Near, Far})
			{
				FindPort(Panel, TEXT("DownstreamConnection"))->AddHiddenConnection(FindPort(lamp, TEXT("Power")));
			}
			Bench.Step(16);
		}

		template <typename T>
		T* Build(const TCHAR* path, const FVector& location) const
		{
			return CastChecked<T>(
				Bench.Server->SpawnActor<AActor>(LoadClass<AActor>(nullptr, path), location, FRotator::ZeroRotator));
		}
		static UQPPowerConnectionComponent* FindPort(const AActor* building, const TCHAR* name)
		{
			TArray<UQPPowerConnectionComponent*> ports;
			building->GetComponents(ports);
			return *ports.FindByPredicate([name](const auto* port) { return port->GetName() == name; });
		}
		void SetHour(float hour) const
		{
			AQPTimeOfDaySubsystem::Get(Bench.Server.GetWorld())->SetDaySeconds(hour * AQPTimeOfDaySubsystem::SECONDS_PER_HOUR);
		}
		/** Expects the same state on the server and on the client: on or off, power consumption, and color. */
		void ExpectSoon(const char* when, AQPBuildableLightSource* lamp, bool isOn, const FLinearColor& color)
		{
			SCOPED_TRACE(when);
			AQPBuildableLightSource* const copy = Bench.FindCopy(*Ann, lamp);
			const auto isShining = [](AQPBuildableLightSource* seen) { return seen->HasPower() && seen->ShouldLightBeOn(); };
			const auto getColor = [](AQPBuildableLightSource* seen)
			{
				const TArray<float>& look = seen->GetCustomizationData_Native().ExtraData;
				return look.Num() == 3 ? FLinearColor(look[0], look[1], look[2]) : FLinearColor::Transparent;
			};
			Bench.StepUntil([&] { return isShining(copy) == isOn && getColor(copy).Equals(color); });
			Bench.Step();
			for (AQPBuildableLightSource* const seen : {lamp, copy})
			{
				EXPECT_EQ(isShining(seen), isOn);
				EXPECT_EQ(getColor(seen), color);
			}
			const auto* const power = lamp->FindComponentByClass<UQPPowerInfoComponent>();
			EXPECT_EQ(power->GetActualConsumption(), isOn ? lamp->GetDefaultPowerConsumption() : 0);
		}

		AActor* Plant = Build<AActor>(TEXT("/Game/Power/Build_Battery.Build_Battery_C"), FVector(0, 1000, 0));
		AQPBuildableLightsControlPanel* Panel =
			Build<AQPBuildableLightsControlPanel>(TEXT("/Game/Lights/Build_LightPanel.Build_LightPanel_C"), FVector(0, 1500, 0));
		AQPBuildableLightSource* Near =
			Build<AQPBuildableLightSource>(TEXT("/Game/Lights/Build_Floodlight.Build_Floodlight_C"), FVector(0, 2000, 0));
		AQPBuildableLightSource* Far =
			Build<AQPBuildableLightSource>(TEXT("/Game/Lights/Build_CeilingLamp.Build_CeilingLamp_C"), FVector(0, 4000, 300));
		FNetMachine* Ann = nullptr;
	};
}

TEST_F(Lamps, ObeyPowerControlPanelAndTimeOfDay)
{
	SetHour(12);
	Ann = &Join(TEXT("Ann"));
	ASSERT_TRUE(
		Bench.StepUntil([&] { return Bench.FindCopy(*Ann, Near) && Bench.FindCopy(*Ann, Far) && Bench.FindCopy(*Ann, Panel); }));
	AQPGameState* const gameState = Bench.Server->GetGameState<AQPGameState>();
	const TArray<FLinearColor>& palette = UQPBuildableLightSettings::Get()->mDefaultColorSlots;
	ExpectSoon("with power", Near, true, palette[0]);
	ExpectSoon("with power, far", Far, true, palette[0]);

	// A client copies the settings of one lamp to the panel, which sets all lamps.
	AQPCharacterPlayer* const ann = CastChecked<AQPCharacterPlayer>(Bench.GetConnection(*Ann)->PlayerController->GetPawn());
	ann->SetActorLocation(FVector(0, 1800, 100));
	FLightSourceControlData data;
	data.ColorSlotIndex = 1;
	data.IsTimeOfDayAware = true;
	Near->SetLightControlData(data);
	ExpectSoon("by day", Near, false, palette[1]);
	ExpectSoon("not pasted yet", Far, true, palette[0]);
	const auto paste = [](AActor* from, AActor* to)
	{ return IQPFactoryClipboardInterface::Execute_PasteSettings(to, IQPFactoryClipboardInterface::Execute_CopySettings(from)); };
	EXPECT_TRUE(Ann->Do([&] { return paste(Bench.FindCopy(*Ann, Near), Bench.FindCopy(*Ann, Panel)); }));
	ExpectSoon("pasted, by day", Far, false, palette[1]);
	SetHour(20);
	ExpectSoon("by night", Far, true, palette[1]);
	Far->SetLightControlData(FLightSourceControlData());
	ExpectSoon("changed by the host", Far, true, palette[0]);
	EXPECT_TRUE(Ann->Do([&] { return paste(Bench.FindCopy(*Ann, Far), Bench.FindCopy(*Ann, Near)); }));
	ExpectSoon("pasted from lamp to lamp", Near, true, palette[0]);
	Far->SetLightControlData(data);
	EXPECT_TRUE(paste(Far, Near));
	ExpectSoon("pasted by the host", Near, true, palette[1]);
	gameState->Server_SetBuildableLightColorSlot(1, FLinearColor::Blue);
	ExpectSoon("new palette", Far, true, FLinearColor::Blue);

	// While a player drags the slider of the panel, the lamps follow a few times, and get the last value.
	int32 numChanges = 0;
	for (int32 frame = 0; frame < 32; ++frame)
	{
		const float before = Far->GetLightControlData().Intensity;
		data.Intensity = float(frame) / 32;
		Panel->SetLightDataOnControlledLights(data);
		Bench.Step();
		numChanges += Far->GetLightControlData().Intensity != before;
	}
	EXPECT_GT(numChanges, 6);
	EXPECT_LT(numChanges, 14);
	EXPECT_TRUE(Bench.StepUntil([&] { return Far->GetLightControlData().Intensity == data.Intensity; }, 0.5f));

	// The panel also sets lamps that are connected later, but none that are disconnected.
	AQPBuildableLightSource* const late =
		Build<AQPBuildableLightSource>(TEXT("/Game/Lights/Build_CeilingLamp.Build_CeilingLamp_C"), FVector(0, 8000, 300));
	FindPort(Panel, TEXT("DownstreamConnection"))->AddHiddenConnection(FindPort(late, TEXT("Power")));
	Bench.Step(16);
	Panel->SetLightDataOnControlledLights(data);
	EXPECT_EQ(late->GetLightControlData().ColorSlotIndex, data.ColorSlotIndex);
	FindPort(Panel, TEXT("DownstreamConnection"))->RemoveHiddenConnection(FindPort(late, TEXT("Power")));
	late->SetLightControlData(FLightSourceControlData());
	Bench.Step(16);
	Panel->SetLightDataOnControlledLights(data);
	EXPECT_NE(late->GetLightControlData().ColorSlotIndex, data.ColorSlotIndex);

	// The gesture affects only lamps nearby. Invalid values have no effect.
	const auto clap = [&](float radius) { Ann->Do([&] { GetBody(*Ann)->Server_ToggleLightsInRadius(radius, 0.1f); }); };
	clap(std::numeric_limits<float>::quiet_NaN());
	clap(1000);
	ExpectSoon("clapped at", Near, false, FLinearColor::Blue);
	ExpectSoon("not clapped at", Far, true, FLinearColor::Blue);
	UQPLightSourceClipboardRCO* const calls = GetController(*Ann)->GetRemoteCallObjectOfClass<UQPLightSourceClipboardRCO>();
	for (const auto& [sent, kept] : {std::pair(-1e30f, 0.f), std::pair(1e30f, 1.f)})
	{
		data.Intensity = sent;
		calls->Server_PasteSettingsBuildableLight(Bench.FindCopy(*Ann, Far), data);
		EXPECT_TRUE(Bench.StepUntil([this, wanted = kept] { return Far->GetLightControlData().Intensity == wanted; })) << sent;
	}
	ann->SetActorLocation(FVector(0, 45000, 100));
	calls->Server_PasteSettingsBuildableLight(Bench.FindCopy(*Ann, Far), FLightSourceControlData());
	Bench.Settle(16);
	ExpectSoon("from afar", Far, true, FLinearColor::Blue);

	Plant->Destroy();
	ExpectSoon("without the plant", Far, false, FLinearColor::Blue);

	// A panel whose content names no type of buildings controls nothing.
	const FProperty* const type = Panel->GetClass()->FindPropertyByName(TEXT("mControlledBuildableType"));
	*type->ContainerPtrToValuePtr<TSubclassOf<AQPBuildable>>(Panel) = nullptr;
	Bench.Step(16);
	Panel->SetLightDataOnControlledLights(data);
	EXPECT_EQ(Panel->GetLightControlData().ColorSlotIndex, data.ColorSlotIndex);
}
