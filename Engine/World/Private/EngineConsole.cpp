#include "Engine/Engine.h"
#include "Engine/GameViewportClient.h"
#include "Engine/World.h"
#include "GameFramework/GameModeBase.h"
#include "GameFramework/WorldSettings.h"
#include "HAL/IConsoleManager.h"
#include "Misc/OutputDevice.h"
#include "Misc/Parse.h"
#include "WorldPartition/WorldPartitionRuntimeSpatialHash.h"

static const FAutoConsoleCommand SlomoCommand(TEXT("slomo"), TEXT("slomo SPEED: changes the speed of the game. 1 is normal."),
	FConsoleCommandWithWorldArgsAndOutputDeviceDelegate::CreateLambda(
		[](const TArray<FString>& arguments, UWorld* world, FOutputDevice& output)
		{
			// Rejects text that is not a number, because Atof would return 0 and the game would nearly stop.
			const bool isNumber = !arguments.IsEmpty() && arguments[0].IsNumeric();
			if (world && world->IsNetMode(NM_Client))
			{
				output.Log(TEXT("Only the host can change the speed, or an admin with \"Admin slomo 4\""));
			}
			else if (world && isNumber)
			{
				world->GetWorldSettings()->SetTimeDilation(FCString::Atof(*arguments[0]));
			}
			else
			{
				output.Log(isNumber ? TEXT("The speed can only be changed during a game")
									: TEXT("Add a speed, for example \"slomo 2\" for twice as fast. \"slomo 1\" is normal"));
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
