#include "SampleDecorRequests.h"

#include "Buildables/QPBuildableSubsystem.h"
#include "Decor/QPBuildableLightsControlPanel.h"
#include "Framework/QPGameState.h"
#include "Pipes/Tubes/QPBuildablePipeHyperJunction.h"

void USampleDecorRequests::Server_SetLightOn_Implementation(bool isOn)
{
	if (AQPBuildableLightSource* const lamp = GetOpened<AQPBuildableLightSource>())
	{
		lamp->SetLightEnabled(isOn);
	}
	else if (AQPBuildableLightsControlPanel* const panel = GetOpened<AQPBuildableLightsControlPanel>())
	{
		panel->SetLightEnabled(isOn);
		for (AQPBuildable* const building : panel->GetControlledBuildables(AQPBuildableLightSource::StaticClass()))
		{
			// A lamp that was just dismantled leaves a null entry for a moment.
			if (AQPBuildableLightSource* const lamp = Cast<AQPBuildableLightSource>(building))
			{
				lamp->SetLightEnabled(isOn);
			}
		}
	}
}

void USampleDecorRequests::Server_SetLight_Implementation(const FLightSourceControlData& data)
{
	const AQPBuildableSubsystem* const buildings = AQPBuildableSubsystem::Get(GetWorld());
	if (!buildings || data.ColorSlotIndex < 0 || data.ColorSlotIndex >= buildings->GetNumBuildableLightColorSlots())
	{
		return;
	}
	FLightSourceControlData sound = data;
	sound.Intensity = FMath::Clamp(sound.Intensity, 0.f, 1.f);
	if (AQPBuildableLightSource* const lamp = GetOpened<AQPBuildableLightSource>())
	{
		lamp->SetLightControlData(sound);
	}
	else if (AQPBuildableLightsControlPanel* const panel = GetOpened<AQPBuildableLightsControlPanel>())
	{
		panel->SetLightControlData(sound);
		panel->SetLightDataOnControlledLights(sound);
	}
}

void USampleDecorRequests::Server_SetLightColor_Implementation(int32 slot, const FLinearColor& color)
{
	const AQPBuildableSubsystem* const buildings = AQPBuildableSubsystem::Get(GetWorld());
	AQPGameState* const game = AQPGameState::Find(GetWorld());
	const bool isAtLamp = GetOpened<AQPBuildableLightSource>() || GetOpened<AQPBuildableLightsControlPanel>();
	if (isAtLamp && game && buildings && slot >= 0 && slot < buildings->GetNumBuildableLightColorSlots())
	{
		const auto clamp = [](float value) { return FMath::Clamp(value, 0.f, 1.f); };
		game->Server_SetBuildableLightColorSlot(uint8(slot), FLinearColor(clamp(color.R), clamp(color.G), clamp(color.B)));
	}
}

void USampleDecorRequests::Server_SetExit_Implementation(
	AQPBuildablePipeHyperJunction* fork, int32 exit, const FString& name, bool isUsual)
{
	TArray<FQPPipeHyperJunctionConnectionInfo> exits;
	if (HasOpen(fork))
	{
		exits = fork->GetConnectionInfoList();
	}
	for (int32 index = 0; exits.IsValidIndex(exit) && index < exits.Num(); ++index)
	{
		FQPPipeHyperJunctionConnectionInfo& info = exits[index];
		const FString tidy = TidyName(name);
		if (index == exit)
		{
			info.ConnectionLabel = tidy.IsEmpty() ? info.ConnectionLabel : FText::FromString(tidy);
			info.bDefaultRoute = isUsual;
			fork->UpdateConnectionInfo(info);
		}
		else if (isUsual && info.bDefaultRoute)
		{
			info.bDefaultRoute = false;
			fork->UpdateConnectionInfo(info);
		}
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
