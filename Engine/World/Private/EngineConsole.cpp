#include "Engine/Engine.h"
#include "Engine/GameViewportClient.h"
#include "Engine/World.h"
#include "GameFramework/GameModeBase.h"
#include "GameFramework/WorldSettings.h"
#include "HAL/IConsoleManager.h"
#include "Misc/OutputDevice.h"
#include "Misc/Parse.h"
#include "WorldPartition/WorldPartitionRuntimeSpatialHash.h"

static FString DescribeSpeed(const AWorldSettings& settings)
{
	const float speed = settings.GetEffectiveTimeDilation();
	return speed == 1.f ? FString(TEXT("at normal speed")) : FString::Printf(TEXT("%g times as fast as normal"), speed);
}

static const FAutoConsoleCommand SlomoCommand(TEXT("slomo"), TEXT("slomo SPEED: changes the speed of the game. 1 is normal."),
	FConsoleCommandWithWorldArgsAndOutputDeviceDelegate::CreateLambda(
		[](const TArray<FString>& arguments, UWorld* world, FOutputDevice& output)
		{
			if (!world)
			{
				output.Log(TEXT("The speed can only be changed during a game"));
				return;
			}
			AWorldSettings& settings = *world->GetWorldSettings();
			if (world->IsNetMode(NM_Client))
			{
				output.Logf(TEXT("Time runs %s. Only the host can change this, or an admin with \"Admin slomo 4\""),
					*DescribeSpeed(settings));
			}
			// Rejects text that is not a number, because Atof would return 0 and the game would nearly stop.
			else if (!arguments.IsEmpty() && arguments[0].IsNumeric())
			{
				settings.SetTimeDilation(FCString::Atof(*arguments[0]));
				output.Logf(TEXT("Time now runs %s"), *DescribeSpeed(settings));
			}
			else
			{
				output.Logf(
					TEXT("Time runs %s. To change this, add a speed: 2 is twice as fast, 1 is normal"), *DescribeSpeed(settings));
			}
		}));

bool UEngine::Exec(UWorld* world, const TCHAR* command, FOutputDevice& output)
{
	const TCHAR* arguments = command;
	if (FParse::Command(&arguments, TEXT("togglefullscreen")))
	{
		UGameViewportClient* const viewport = world ? world->GetGameViewport() : nullptr;
		return viewport && viewport->HandleToggleFullscreenCommand();
	}
	if (FParse::Command(&arguments, TEXT("wp.Runtime.OverrideRuntimeSpatialHashLoadingRange")))
	{
		int32 grid = 0;
		float range = 0.f;
		if (FParse::Value(arguments, TEXT("grid="), grid) && FParse::Value(arguments, TEXT("range="), range))
		{
			UWorldPartitionRuntimeSpatialHash::GetOverriddenLoadingRanges().Add(grid, range);
		}
		return true;
	}
	// Passes the command to the game mode, too. Usually the player does this, but a command typed on the server has no player.
	AGameModeBase* const rules = world ? world->GetAuthGameMode() : nullptr;
	return ProcessConsoleExec(command, output, nullptr) || (rules && rules->ProcessConsoleExec(command, output, nullptr)) ||
		   IConsoleManager::Get().ProcessUserConsoleInput(command, output, world);
}
