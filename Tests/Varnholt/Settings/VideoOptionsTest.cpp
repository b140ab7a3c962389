#include "AkAudioDevice.h"
#include "Core/TestHooks.h"
#include "DLSSLibrary.h"
#include "Engine/Engine.h"
#include "Engine/NetDriver.h"
#include "GameFramework/InputSettings.h"
#include "HAL/IConsoleManager.h"
#include "Materials/MaterialParameterCollectionInstance.h"
#include "Misc/App.h"
#include "Misc/ConfigCacheIni.h"
#include "Modules/ModuleManager.h"
#include "Rooted.h"
#include "Scalability.h"
#include "Settings/QPGameUserSettings.h"
#include "TemporaryFolder.h"
#include "TestWorld.h"

#include <gtest/gtest.h>

// Options of the sample game for graphics, sound and network

namespace
{
	class PlayersOptions : public testing::Test
	{
	protected:
		/** Loads the settings as after a restart, so they contain only what was saved. */
		UQPGameUserSettings& Restart()
		{
			Settings = NewObject<UQPGameUserSettings>();
			Settings->LoadSettings();
			GEngine->GameUserSettings = Settings;
			return *Settings;
		}
		~PlayersOptions() override { GEngine->GameUserSettings = nullptr; }

		void Choose(const TCHAR* id, int32 value) { Settings->SetIntOptionValue(id, value); }
		int32 Shown(const TCHAR* id) const { return Settings->GetIntUIDisplayValue(id); }
		int32 InForce(const TCHAR* id) const { return Settings->GetIntOptionValue(id); }
		static int32 Variable(const TCHAR* name) { return IConsoleManager::Get().FindConsoleVariable(name)->GetInt(); }

		const FTemporarySavedDir Saved;
		FTestWorld World;
		UQPGameUserSettings* Settings = &Restart();
	};
}

TEST_F(PlayersOptions, QualityPresetChangesRelatedOptions)
{
	const TCHAR* const quality = TEXT("QP.VideoQuality");
	const TCHAR* const plants = TEXT("sg.FoliageQuality");
	EXPECT_EQ(0, InForce(quality)) << "nobody has measured this machine";
	EXPECT_EQ(0, InForce(plants));
	EXPECT_FALSE(Settings->IsUsingCustomVideoQualitySettings());

	Choose(quality, 2);
	EXPECT_EQ(2, Shown(plants));
	EXPECT_EQ(0, InForce(plants)) << "not applied";
	Settings->ApplyChanges();
	EXPECT_EQ(2, Variable(plants));
	Choose(plants, 3);
	EXPECT_TRUE(Settings->IsUsingCustomVideoQualitySettings());
	Settings->ApplyChanges();

	// Trying a preset without applying it does not change the player's own settings.
	Choose(quality, 1);
	Settings->RevertUnsavedChanges();
	EXPECT_EQ(2, Shown(quality));
	EXPECT_EQ(3, Shown(plants));
	EXPECT_EQ(3, Restart().GetIntOptionValue(plants));
	EXPECT_EQ(2, InForce(quality));

	Settings->ResetAllSettingsToDefault();
	EXPECT_EQ(0, Shown(plants));
	Settings->ApplyChanges();
	EXPECT_EQ(0, Restart().GetIntOptionValue(plants));

	Scalability::SetBenchmarkResults(120.f, 120.f);
	Restart();
	EXPECT_EQ(2, InForce(quality));
	EXPECT_EQ(2, Variable(plants));
	Scalability::SetBenchmarkResults(-1.f, -1.f);
}

TEST_F(PlayersOptions, KeepIndividualChoicesBesideAPreset)
{
	const TCHAR* const quality = TEXT("QP.VideoQuality");
	const TCHAR* const plants = TEXT("sg.FoliageQuality");
	for (int32 former = 0; former < 4; ++former)
	{
		for (int32 chosen = 0; chosen < 4; ++chosen)
		{
			SCOPED_TRACE(former * 10 + chosen);
			Settings->ResetAllSettingsToDefault();
			Choose(quality, former);
			Settings->ApplyChanges();
			Choose(quality, 3 - former);
			Choose(plants, chosen);
			Settings->ApplyChanges();
			Restart();
			EXPECT_EQ(chosen, InForce(plants));
			EXPECT_EQ(3 - former, InForce(quality));
		}
	}

	const TCHAR* const size = TEXT("r.ScreenPercentage");
	for (const float chosen : {100.f, 80.f})
	{
		Choose(TEXT("QP.UpScalingMethod"), int32(EUpscalingMethod::EUM_TSR));
		Settings->ApplyChanges();
		World.Step(0.02f, 4);
		IConsoleManager::Get().CallAllConsoleVariableSinks();
		EXPECT_EQ(58, Variable(size));
		Settings->SetFloatOptionValue(size, chosen);
		Settings->ApplyChanges();
		Restart();
		World.Step(0.02f, 4);
		EXPECT_EQ(chosen, Variable(size)) << "the picture's size was the player's own choice";
		Choose(TEXT("QP.UpScalingMethod"), int32(EUpscalingMethod::EUM_None));
		Settings->ApplyChanges();
		World.Step(0.02f, 4);
	}
	Choose(TEXT("QP.UpScalingMethod"), int32(EUpscalingMethod::EUM_TSR));
	Settings->SetFloatOptionValue(size, 80.f);
	Settings->ApplyChanges();
	World.Step(0.02f, 4);
	EXPECT_EQ(80, Variable(size)) << "both were chosen together";
}

TEST_F(PlayersOptions, UseOnlyAvailableUpscalers)
{
	const TCHAR* const method = TEXT("QP.UpScalingMethod");
	const TCHAR* const smoothing = TEXT("r.AntiAliasingMethod");
	const TCHAR* const preset = TEXT("sg.TSRPreset");
	const struct
	{
		EUpscalingMethod Chosen;
		bool HasDLSS;
		EUpscalingMethod Used;
		int32 Smoothing;
		int32 Preset;
		const TCHAR* Switch;
	} cases[] = {
		{EUpscalingMethod::EUM_DLSS, false, EUpscalingMethod::EUM_TSR, 4, 1, nullptr},
		{EUpscalingMethod::EUM_DLSS, true, EUpscalingMethod::EUM_DLSS, 2, 1, TEXT("r.NGX.DLSS.Enable")},
		{EUpscalingMethod::EUM_XeSS, false, EUpscalingMethod::EUM_TSR, 4, 1, nullptr},
		{EUpscalingMethod::EUM_FSR, false, EUpscalingMethod::EUM_FSR, 2, 1, TEXT("r.FidelityFX.FSR3.Enabled")},
		{EUpscalingMethod::EUM_None, false, EUpscalingMethod::EUM_None, 2, 4, nullptr},
	};
	for (const auto& test : cases)
	{
		SCOPED_TRACE(int32(test.Chosen));
		const TGuardValue<bool> support(UDLSSLibrary::bIsSupported, test.HasDLSS);
		Choose(method, int32(test.Chosen));
		Settings->ApplyChanges();
		World.Step(0.02f, 4);
		for (const bool isRestarted : {false, true})
		{
			EXPECT_EQ(int32(test.Used), Shown(method)) << isRestarted;
			EXPECT_EQ(test.Smoothing, Shown(smoothing)) << isRestarted;
			EXPECT_EQ(test.Smoothing, Variable(smoothing)) << isRestarted;
			EXPECT_EQ(test.Preset, Shown(preset)) << isRestarted;
			EXPECT_EQ(test.Preset == 4 ? 100 : 58, Variable(TEXT("r.ScreenPercentage"))) << isRestarted;
			for (const TCHAR* const upscaler : {TEXT("r.NGX.DLSS.Enable"), TEXT("r.FidelityFX.FSR3.Enabled")})
			{
				EXPECT_EQ(test.Switch && FString(upscaler) == test.Switch, Variable(upscaler)) << isRestarted;
			}
			if (!isRestarted)
			{
				Restart();
				World.Step(0.02f, 4);
			}
		}
	}
	// If the player changes the option again at once, the last choice counts.
	for (const EUpscalingMethod chosen : {EUpscalingMethod::EUM_FSR, EUpscalingMethod::EUM_None})
	{
		Choose(method, int32(chosen));
		Settings->ApplyChanges();
	}
	World.Step(0.02f, 4);
	EXPECT_EQ(0, Variable(TEXT("r.FidelityFX.FSR3.Enabled")));

	FProcessFacts::Get().DedicatedVideoMemory = 2999ll << 20;
	EXPECT_EQ(EUpscalingMethod::EUM_None, UQPGameUserSettings::ValidateUpscalingMethod(1, true));
	FProcessFacts::Get().DedicatedVideoMemory = 3000ll << 20;
	EXPECT_EQ(EUpscalingMethod::EUM_TSR, UQPGameUserSettings::ValidateUpscalingMethod(1, true));
}

TEST_F(PlayersOptions, RejectInvalidValuesFromFileAndConsole)
{
	const TCHAR* const section = TEXT("/Script/Varnholt.QPGameUserSettings");
	GConfig->SetString(section, TEXT("mIntValues"), TEXT("((\"QP.FOV\", 100),(\"QP.HoldToSprint\", 1))"), GGameUserSettingsIni);
	GConfig->SetString(section, TEXT("mFloatValues"),
		TEXT("((\"QP.VideoQuality\", 2.0),(\"QP.FOV\", 8o.0),(\"QP.MouseSensitivity\" 1),(\"QP.HeadBobScale\", 0.25),"
			 "(\"QP.AutosaveInterval\", 0.0))"),
		GGameUserSettingsIni);
	Restart();
	EXPECT_FLOAT_EQ(90.f, Settings->GetFloatOptionValue(TEXT("QP.FOV")));
	EXPECT_FLOAT_EQ(0.25f, Settings->GetFloatOptionValue(TEXT("QP.HeadBobScale"))) << "a slip costs only what it stands in";
	EXPECT_TRUE(Settings->GetBoolOptionValue(TEXT("QP.HoldToSprint"))) << "truth values are stored as numbers";
	EXPECT_EQ(EVariantTypes::Int32, Settings->GetOptionValue(TEXT("QP.VideoQuality")).GetType());

	const TCHAR* const autosave = TEXT("QP.AutosaveInterval");
	EXPECT_FLOAT_EQ(60.f, Settings->GetFloatOptionValue(autosave)) << "without one nothing would be saved, not even at the end";
	for (const TCHAR* const value : {TEXT("0"), TEXT("600"), TEXT("-1"), TEXT("3601")})
	{
		FLogCapture output;
		GEngine->Exec(World, *FString::Printf(TEXT("Option %s %s"), autosave, value), output);
		EXPECT_EQ(output.Count(TEXT("has to be between 60.0 and 3600.0")), FCString::Atof(value) == 600.f ? 0 : 1)
			<< FString(value);
	}
	FLogCapture output;
	GEngine->Exec(World, *FString::Printf(TEXT("Option %s 10:00"), autosave), output);
	EXPECT_TRUE(output.Contains(TEXT("\"10:00\" is not a valid value")));
	EXPECT_FLOAT_EQ(600.f, Settings->GetFloatOptionValue(autosave));
	// Writes the value as the console itself does: "True".
	GEngine->Exec(World, TEXT("Option QP.DisableSeasonalEvents True"), output);
	EXPECT_TRUE(Settings->GetBoolOptionValue(TEXT("QP.DisableSeasonalEvents")));
}

TEST_F(PlayersOptions, ReplaceTheOldSettingForMouseSmoothing)
{
	const TCHAR* const section = TEXT("/Script/Engine.InputSettings");
	const TCHAR* const old = TEXT("bEnableMouseSmoothing");
	GConfig->SetBool(section, old, false, GInputIni);
	GConfig->Flush(false, GInputIni);
	const TGuardValue<bool> loaded(GetMutableDefault<UInputSettings>()->bEnableMouseSmoothing, false);
	EXPECT_FALSE(Restart().GetBoolOptionValue(TEXT("QP.EnableMouseSmoothing")));
	GConfig->Reset();
	bool value = false;
	EXPECT_FALSE(GConfig->GetBool(section, old, value, GInputIni)) << "It would keep smoothing off";
}

TEST_F(PlayersOptions, AreNotOverwrittenByALocalServer)
{
	// These settings belong to the server. The player's game, which has its own cache, saves a choice meanwhile.
	const TCHAR* const section = TEXT("/Script/Varnholt.QPGameUserSettings");
	FConfigCacheIni game;
	game.SetString(section, TEXT("mIntValues"), TEXT("((\"QP.HoldToSprint\", 1))"), GGameUserSettingsIni);
	game.Flush(false);
	game.Reset();
	Settings->OnExitToDesktop();
	GConfig->Reset();
	EXPECT_TRUE(Restart().GetBoolOptionValue(TEXT("QP.HoldToSprint")));
}

TEST_F(PlayersOptions, AreAppliedToSoundNetworkAndGraphics)
{
	// The volume changes at once, without ApplyChanges().
	const auto getVolume = [] { return FAkAudioDevice::Get()->GetParameter(TEXT("Master_Volume")).Get(-1.f); };
	EXPECT_FLOAT_EQ(1.f, getVolume());
	Settings->SetFloatOptionValue(TEXT("RTPC.Master_Volume"), 0.5f);
	EXPECT_FLOAT_EQ(0.5f, getVolume());
	Settings->RevertUnsavedChanges();
	EXPECT_FLOAT_EQ(1.f, getVolume());

	Choose(TEXT("QP.NetworkQuality"), 1);
	Settings->ApplyChanges();
	EXPECT_EQ(30000, GetDefault<UNetDriver>()->MaxClientRate);

	Choose(TEXT("t.MaxFPS"), 30);
	Settings->SetBoolOptionValue(TEXT("QP.MotionBlurEnabled"), false);
	Settings->SetBoolOptionValue(TEXT("r.VSync"), true);
	Settings->ApplyChanges();
	EXPECT_EQ(1, Variable(TEXT("r.VSync")));
	EXPECT_EQ(0, Variable(TEXT("r.MotionBlurQuality")));
	EXPECT_EQ(30.f, GEngine->GetMaxTickRate(0.f));
	Settings->SetBoolOptionValue(TEXT("QP.MotionBlurEnabled"), true);
	Choose(TEXT("sg.PostProcessQuality"), 3);
	Settings->ApplyChanges();
	EXPECT_EQ(4, Variable(TEXT("r.MotionBlurQuality")));

	// The graphics API takes effect after a restart.
	for (const EGraphicsAPI api : {EGraphicsAPI::EGR_Vulkan, EGraphicsAPI::EGR_DX11, EGraphicsAPI::EGR_DX12})
	{
		Settings->SetCurrentConfigGraphicsAPI(api);
		EXPECT_EQ(api, Restart().GetCurrentConfigGraphicsAPI());
	}

	// Colors of building previews, in every new world
	Settings->SetHologramColour(FVector(0.25, 0.5, 1));
	FTestWorld next;
	const UMaterialParameterCollectionInstance* const colours =
		next->GetParameterCollectionInstance(Settings->GetHologramMaterialCollectionAsset());
	FLinearColor colour;
	EXPECT_TRUE(colours->GetVectorParameterValue(TEXT("HologramBuildColour"), colour));
	EXPECT_EQ(FLinearColor(0.25f, 0.5f, 1.f), colour);

	FProcessFacts::Get().FullscreenResolutions = {{1280, 720}, {1900, 1000}, {3840, 2160}};
	EXPECT_FALSE(Settings->IsStableVideoModeDirty());
	Choose(TEXT("r.FullScreenMode"), 0);
	Settings->ApplyChanges();
	EXPECT_TRUE(Settings->IsStableVideoModeDirty());
	EXPECT_EQ(FIntPoint(1900, 1000), Settings->GetScreenResolution()) << "the nearest one";
	Settings->ResetVideoModeToLatestStable();
	EXPECT_EQ(FIntPoint(1920, 1080), Settings->GetScreenResolution());
}

TEST(UpscalerPlugins, OptionsAreKeptUntilTheyAreLoaded)
{
	const FTemporarySavedDir saved;
	GetTestEngine();
	TRooted<UQPGameUserSettings> before;
	before->LoadSettings();
	before->SetFloatOptionValue(TEXT("QP.HeadBobScale"), 0.25f);
	before->ApplyChanges();

	FModuleManager::Get().UnloadModule(TEXT("XeSSPlugin"));
	TRooted<UQPGameUserSettings> settings;
	settings->LoadSettings();
	EXPECT_FALSE(settings->HasInitialized());
	settings->SaveSettings();
	FModuleManager::Get().LoadModule(TEXT("XeSSPlugin"));
	ASSERT_TRUE(settings->HasInitialized());
	EXPECT_FLOAT_EQ(0.25f, settings->GetFloatOptionValue(TEXT("QP.HeadBobScale")));
}
