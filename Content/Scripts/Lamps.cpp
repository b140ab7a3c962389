// Light and mesh settings of lamps.

#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "Decor/QPBuildableLightSource.h"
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
}
