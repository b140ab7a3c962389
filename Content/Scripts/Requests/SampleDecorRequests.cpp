#include "SampleDecorRequests.h"

#include "Buildables/QPBuildableSubsystem.h"
#include "Decor/QPBuildableLightsControlPanel.h"
#include "Framework/QPGameState.h"
#include "Map/QPMapManager.h"
#include "Pipes/Tubes/QPBuildablePipeHyperJunction.h"
#include "Player/QPPlayerController.h"
#include "Player/QPServerCall.h"

void USampleDecorRequests::Server_SetLightOn_Implementation(bool isOn)
{
	if (AQPBuildableLightSource* const lamp = GetOpened<AQPBuildableLightSource>())
	{
		lamp->SetLightEnabled(isOn);
	}
	else if (AQPBuildableLightsControlPanel* const panel = GetOpened<AQPBuildableLightsControlPanel>())
	{
		panel->SetLightEnabled(isOn);
		for (AQPBuildable* const building : panel->GetControlledBuildables(AQPBuildable::StaticClass()))
		{
			// A lamp that was just dismantled leaves a null entry for a moment.
			if (AQPBuildableLightSource* const lamp = Cast<AQPBuildableLightSource>(building))
			{
				lamp->SetLightEnabled(isOn);
			}
		}
	}
}

FLightSourceControlData USampleDecorRequests::GetLight() const
{
	const AQPBuildableLightSource* const lamp = GetOpened<AQPBuildableLightSource>();
	const AQPBuildableLightsControlPanel* const panel = GetOpened<AQPBuildableLightsControlPanel>();
	return lamp ? lamp->GetLightControlData() : panel ? panel->GetLightControlData() : FLightSourceControlData();
}

void USampleDecorRequests::SetLight(const FLightSourceControlData& data)
{
	if (AQPBuildableLightSource* const lamp = GetOpened<AQPBuildableLightSource>())
	{
		lamp->SetLightControlData(data);
	}
	else if (AQPBuildableLightsControlPanel* const panel = GetOpened<AQPBuildableLightsControlPanel>())
	{
		panel->SetLightDataOnControlledLights(data);
	}
}

void USampleDecorRequests::Server_SetBrightness_Implementation(float brightness)
{
	FLightSourceControlData data = GetLight();
	data.Intensity = FMath::Clamp(brightness, 0.f, 1.f);
	SetLight(data);
}

void USampleDecorRequests::Server_SetOnlyAtNight_Implementation(bool isOnlyAtNight)
{
	FLightSourceControlData data = GetLight();
	data.IsTimeOfDayAware = isOnlyAtNight;
	SetLight(data);
}

void USampleDecorRequests::Server_SetColorSlot_Implementation(int32 slot)
{
	const AQPBuildableSubsystem* const buildings = AQPBuildableSubsystem::Get(GetWorld());
	if (buildings && slot >= 0 && slot < buildings->GetNumBuildableLightColorSlots())
	{
		FLightSourceControlData data = GetLight();
		data.ColorSlotIndex = slot;
		SetLight(data);
	}
}

void USampleDecorRequests::Server_MixColor_Implementation(const FLinearColor& color)
{
	AQPGameState* const game = AQPGameState::Find(GetWorld());
	const bool isAtLamp = GetOpened<AQPBuildableLightSource>() || GetOpened<AQPBuildableLightsControlPanel>();
	if (isAtLamp && game)
	{
		const auto clamp = [](float value) { return FMath::Clamp(value, 0.f, 1.f); };
		game->Server_SetBuildableLightColorSlot(
			uint8(GetLight().ColorSlotIndex), FLinearColor(clamp(color.R), clamp(color.G), clamp(color.B)));
	}
}

void USampleDecorRequests::Server_NameExit_Implementation(AQPBuildablePipeHyperJunction* fork, int32 exit, const FString& name)
{
	const FString tidy = TidyName(name);
	if (HasOpen(fork) && fork->GetConnectionInfoList().IsValidIndex(exit) && !tidy.IsEmpty())
	{
		FQPPipeHyperJunctionConnectionInfo info = fork->GetConnectionInfoList()[exit];
		info.ConnectionLabel = FText::FromString(tidy);
		fork->UpdateConnectionInfo(info);
	}
}

void USampleDecorRequests::Server_SetUsualExit_Implementation(AQPBuildablePipeHyperJunction* fork, int32 exit)
{
	if (!HasOpen(fork) || !fork->GetConnectionInfoList().IsValidIndex(exit))
	{
		return;
	}
	TArray<FQPPipeHyperJunctionConnectionInfo> exits = fork->GetConnectionInfoList();
	for (int32 index = 0; index < exits.Num(); ++index)
	{
		exits[index].bDefaultRoute = index == exit;
		fork->UpdateConnectionInfo(exits[index]);
	}
}

void USampleDecorRequests::Server_ForgetColor_Implementation(const FString& name)
{
	if (AQPGameState* const game = AQPGameState::Find(GetWorld()))
	{
		game->RemovePlayerColorPresetAtIndex(game->GetPlayerColorPresets().IndexOfByPredicate(
			[&name](const FGlobalColorPreset& preset) { return preset.PresetName.ToString() == name; }));
	}
}

template <typename T>
void USampleDecorRequests::ChangeMarker(const FVector& location, T FMapMarker::*member, const T& value)
{
	const AQPMapManager* const map = AQPMapManager::Get(GetWorld());
	if (const FMapMarker* const current = map ? map->FindMapMarkerAt(location) : nullptr)
	{
		FMapMarker marker = *current;
		marker.*member = value;
		GetOwnerPlayerController()->Server_AddMapMarker(marker);
	}
}

// Allowed for dead players too, so that a name is not lost if the player dies while typing it.
QP_SERVER_CALL(USampleDecorRequests, Server_NameMarker).EvenDead().PerSecond(5);
void USampleDecorRequests::Server_NameMarker_Implementation(const FVector& location, const FString& name)
{
	ChangeMarker(location, &FMapMarker::Name, name);
}

QP_SERVER_CALL(USampleDecorRequests, Server_SetMarkerIcon).EvenDead().PerSecond(5);
void USampleDecorRequests::Server_SetMarkerIcon_Implementation(const FVector& location, int32 icon)
{
	ChangeMarker(location, &FMapMarker::IconID, icon);
}
