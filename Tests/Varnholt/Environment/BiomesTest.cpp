#include "Components/ExponentialHeightFogComponent.h"
#include "Components/LightComponent.h"
#include "Components/SkyAtmosphereComponent.h"
#include "ContentBench.h"
#include "Engine/DirectionalLight.h"
#include "Engine/Engine.h"
#include "Engine/ExponentialHeightFog.h"
#include "Engine/Level.h"
#include "Engine/LocalPlayer.h"
#include "Environment/QPAtmosphereUpdater.h"
#include "Environment/QPAtmosphereVolume.h"
#include "Environment/QPBiome.h"
#include "Environment/QPFogSettings.h"
#include "Environment/QPSkySphere.h"
#include "Environment/QPTimeOfDaySubsystem.h"
#include "Framework/QPWorldSettings.h"
#include "HAL/IConsoleManager.h"
#include "Misc/CoreDelegates.h"
#include "TestPlayer.h"
#include "TestWorld.h"

#include <gtest/gtest.h>

namespace
{
	// Outside all volumes, the fog is 0. Sea and Wood have the same priority, and Cave has a higher one.
	const char* const Coast = R"({
		"Coast": {
			"type": "Map",
			"worldSettings": {
				"mExponentialHeightFog": "Fog", "mSkyAtmosphere": "Air", "mSkySphere": "Sky", "mStartTimeOfDay": 12,
				"mDefaultHeightFogSettings": { "FogDensity": 0, "FogMaxOpacity": 0.25 }
			},
			"actors": {
				"Fog": { "class": "ExponentialHeightFog" }, "Air": { "class": "SkyAtmosphere" },
				"Sun": { "class": "DirectionalLight" }, "Moon": { "class": "DirectionalLight" },
				"Sky": {
					"class": "QPSkySphere", "mSunLight": "Sun", "mMoonLight": "Moon",
					"mMoonIntensity": { "EditorCurveData": { "Keys": [[12, 2]] } }
				},
				"Sea": {
					"class": "QPAtmosphereVolume", "mBlendDistance": 1000, "mBiome": { "BaseBiome": "Biome_Wet" },
					"components": { "BrushComponent0": { "BrushBodySetup": { "AggGeom": { "BoxElems": [{ "X": 2000, "Y": 2000, "Z": 2000 }] } } } }
				},
				"Wood": {
					"class": "QPAtmosphereVolume", "location": [1500, 0, 0], "mBlendDistance": 1,
					"mBiome": { "OverrideFogDensity": true, "FogDensity2": { "EditorCurveData": { "Keys": [[12, 0.2]] } } },
					"components": { "BrushComponent0": { "BrushBodySetup": { "AggGeom": { "BoxElems": [{ "X": 2000, "Y": 2000, "Z": 2000 }] } } } }
				},
				"Cave": {
					"class": "QPAtmosphereVolume", "location": [2000, 0, 0], "mBlendDistance": 1, "mPriority": 9,
					"mBiome": {
						"OverrideFogDensity": true, "FogDensity2": { "EditorCurveData": { "Keys": [[12, 0.8]] } },
						"OverrideSunIntensity": true, "SunIntensity2": { "EditorCurveData": { "Keys": [[12, 1]] } },
						"OverrideMieAnisotropy": true, "MieAnisotropy2": { "EditorCurveData": { "Keys": [[12, 0.5]] } }
					},
					"components": { "BrushComponent0": { "BrushBodySetup": { "AggGeom": { "BoxElems": [{ "X": 600, "Y": 2000, "Z": 2000 }] } } } }
				}
			}
		},
		"Biome_Wet": {
			"type": "QPBiome", "BaseBiome": "Biome_Damp",
			"OverrideWhiteTemp": true, "WhiteTemp2": { "EditorCurveData": { "Keys": [[0, 4000], [24, 8000]] } }
		},
		"Biome_Damp": {
			"type": "QPBiome", "BaseBiome": "Biome_Wet",
			"OverrideFogDensity": true, "FogDensity2": { "EditorCurveData": { "Keys": [[12, 0.4]] } }
		},
		"Biome_Old": {
			"type": "QPBiome", "versions": { "F4E61DC1-7C02-9ACE-85D7-D561E42F6A3D": 23 },
			"OverrideFogDensity": true, "FogDensity": { "mCurveData": { "EditorCurveData": { "Keys": [[12, 0.3]] } } },
			"FogInscatteringColor": { "mCurveData": { "ColorCurves": [{ "Keys": [[12, 0.5]] }] } }
		}
	})";
}

TEST(Biomes, BlendAroundThePlayer)
{
	const FContentFolder content(TEXT("/Test/"));
	content.Write(TEXT("Coast.json"), Coast);
	FTestWorld world({.Map = TEXT("/Test/Coast")});
	const AQPWorldSettings& settings = *AQPWorldSettings::Get(world);
	const FTestPlayer ann(world);
	UQPAtmosphereUpdater* const updater = NewObject<UQPAtmosphereUpdater>(&GetTestEngine());
	const auto lookFrom = [&](const FVector& place)
	{
		CastChecked<ULocalPlayer>(ann->Player)->LastViewLocation = place;
		updater->Tick(0.f);
	};
	const struct
	{
		const char* Where;
		double X;
		float Fog;
		float Sun;
	} places[] = {
		{"on the open sea", 0, 0.4f, 4},
		{"half a kilometre before it", -1500, 0.2f, 4},
		{"far away", -5000, 0, 4},
		{"where sea and wood meet", 750, 0.2f, 4},
		{"in the cave, which lies in the wood", 2000, 0.8f, 1},
	};
	for (const auto& [where, x, fog, sun] : places)
	{
		lookFrom(FVector(x, 0, 0));
		EXPECT_NEAR(settings.GetExponentialHeightFog()->GetComponent()->FogDensity, fog, 1e-4f) << where;
		EXPECT_EQ(settings.GetExponentialHeightFog()->GetComponent()->FogMaxOpacity, 0.25f) << where;
	}
	const ADirectionalLight* const light = FindObject<ADirectionalLight>(settings.GetLevel(), TEXT("Sun"));
	EXPECT_NEAR(light->GetLightComponent()->Intensity, 1, 1e-4f);
	settings.GetSkySphere()->CalculateDominantLight();
	EXPECT_FALSE(light->GetLightComponent()->CastShadows);
	EXPECT_TRUE(FindObject<ADirectionalLight>(settings.GetLevel(), TEXT("Moon"))->GetLightComponent()->CastShadows)
		<< "the moon is brighter here";
	EXPECT_NEAR(settings.GetSkyAtmosphere()->GetComponent()->MieAnisotropy, 0.5f, 1e-4f);
	EXPECT_EQ(updater->GetEffectiveAtmosphereVolumes().Num(), 2) << "the wood, too, of which nothing is left";

	// The properties that the renderer asks for, and a list of all volumes for developers
	const FPostProcessVolumeProperties sea = settings.mFogVolumes[0]->GetProperties();
	EXPECT_TRUE(sea.Settings->bOverride_WhiteTemp && !sea.Settings->bOverride_WhiteTint);
	EXPECT_NEAR(sea.Settings->WhiteTemp, 6000, 1);
	IConsoleVariable* const debug = IConsoleManager::Get().FindConsoleVariable(TEXT("Atmosphere.DebugVolumes"));
	FCoreDelegates::FSeverityMessageMap lines;
	debug->Set(true);
	FCoreDelegates::OnGetOnScreenMessages.Broadcast(lines);
	debug->Set(false);
	EXPECT_EQ(lines.Num(), 2) << "the count, and the cave";

	settings.mFogVolumes.Last()->SetActorHiddenInGame(true);
	lookFrom(FVector(2000, 0, 0));
	EXPECT_NEAR(settings.GetExponentialHeightFog()->GetComponent()->FogDensity, 0.2f, 1e-4f);
	updater->MarkAsGarbage();
}

TEST(Biomes, ReadFogSettingsOfOlderContent)
{
	const FContentFolder content(TEXT("/Test/"));
	content.Write(TEXT("Coast.json"), Coast);
	const UQPBiome* const biome = LoadObject<UQPBiome>(nullptr, TEXT("/Test/Biome_Old.Biome_Old"));
	ASSERT_TRUE(biome);
	FExponentialFogSettings fog;
	biome->GetFogSettings(12, fog);
	EXPECT_EQ(fog.FogDensity, 0.3f);
	EXPECT_EQ(fog.FogInscatteringLuminance.R, 0.5f);
	EXPECT_TRUE(fog.OverrideFogInscatteringLuminance && !fog.OverrideFogHeight);
}
