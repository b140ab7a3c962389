// What lamps look like, and the panels that switch them.

#include "Character/QPCharacterPlayer.h"
#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "Decor/QPBuildableLightsControlPanel.h"
#include "FactoryTick/QPPoolDataReaderInterface.h"

namespace
{
	const FScriptBodyRegistration Color(
		TEXT("Lamp.GetColor"), MakeScriptBody([](const AQPBuildableLightSource* self) { return self->GetCurrentLightColor(); }));
	const FScriptBodyRegistration Intensity(TEXT("Lamp.GetIntensity"),
		MakeScriptBody([](const AQPBuildableLightSource* self) { return self->GetLightControlData().Intensity; }));
	const FScriptBodyRegistration LightSettings(
		TEXT("Lamp.GetLightSettings"), MakeScriptBody(
										   [](const AQPBuildableLightSource*)
										   {
											   FPoolLightSettings settings;
											   settings.mCastShadows.Values = {false, false, true};
											   return settings;
										   }));
	const FScriptBodyRegistration MeshSettings(
		TEXT("Lamp.GetMeshSettings"), MakeScriptBody([](const AQPBuildableLightSource*) { return FPoolMeshSettings(); }));

	/** Who uses a panel switches all its lamps. */
	void SwitchLamps(AQPBuildableLightsControlPanel* self, AQPCharacterPlayer*, const FUseState&)
	{
		if (!self->HasAuthority())
		{
			return;
		}
		self->SetLightEnabled(!self->IsLightEnabled());
		for (AQPBuildable* const building : self->GetControlledBuildables(AQPBuildableLightSource::StaticClass()))
		{
			// One that was taken down leaves a gap for a moment.
			if (AQPBuildableLightSource* const lamp = Cast<AQPBuildableLightSource>(building))
			{
				lamp->SetLightEnabled(self->IsLightEnabled());
			}
		}
	}
	const FScriptBodyRegistration Switch(TEXT("LightPanel.Switch"), MakeScriptBody(&SwitchLamps));
}
