#include "GameFramework/CheatManager.h"

#include "Engine/World.h"
#include "GameFramework/Pawn.h"
#include "GameFramework/PlayerController.h"

APlayerController* UCheatManager::GetOuterAPlayerController() const
{
	return Cast<APlayerController>(GetOuter());
}

UWorld* UCheatManager::GetWorld() const
{
	return IsTemplate() ? nullptr : GetOuter()->GetWorld();
}

bool UCheatManager::ProcessConsoleExec(const TCHAR* line, FOutputDevice& output, UObject* executor)
{
	if (Super::ProcessConsoleExec(line, output, executor))
	{
		return true;
	}
	for (UCheatManagerExtension* extension : CheatManagerExtensions)
	{
		if (extension->ProcessConsoleExec(line, output, executor))
		{
			return true;
		}
	}
	return false;
}

void UCheatManager::AddCheatManagerExtension(UCheatManagerExtension* extension)
{
	if (extension && !CheatManagerExtensions.Contains(extension))
	{
		CheatManagerExtensions.Add(extension);
		extension->AddedToCheatManager();
	}
}

void UCheatManager::BugItStringCreator(FVector viewLocation, FRotator viewRotation, FString& goString, FString& locString)
{
	goString = FString::Printf(TEXT("BugItGo %f %f %f %f %f %f"), viewLocation.X, viewLocation.Y, viewLocation.Z,
		viewRotation.Pitch, viewRotation.Yaw, viewRotation.Roll);
	locString = FString::Printf(TEXT("?BugLoc=%s?BugRot=%s"), *viewLocation.ToString(), *viewRotation.ToString());
}

void UCheatManager::BugItGo(float X, float Y, float Z, float Pitch, float Yaw, float Roll)
{
	APlayerController* const controller = GetOuterAPlayerController();
	if (APawn* const pawn = controller->GetPawnOrSpectator())
	{
		const FRotator rotation(Pitch, Yaw, Roll);
		// The coordinates are those of the eyes, not those of the actor.
		const FVector toEyes = pawn->GetPawnViewLocation() - pawn->GetActorLocation();
		pawn->TeleportTo(FVector(X, Y, Z) - toEyes, pawn->GetActorRotation(), false, true);
		pawn->FaceRotation(rotation);
		controller->SetControlRotation(rotation);
	}
}

APlayerController* UCheatManagerExtension::GetPlayerController() const
{
	return GetTypedOuter<APlayerController>();
}

UWorld* UCheatManagerExtension::GetWorld() const
{
	return IsTemplate() ? nullptr : GetOuter()->GetWorld();
}
