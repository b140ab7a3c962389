#include "Player/QPRemoteCallObject.h"

#include "Character/QPCharacterPlayer.h"
#include "Engine/Engine.h"
#include "Engine/NetDriver.h"
#include "Engine/World.h"
#include "Framework/QPGameMode.h"
#include "Framework/QPGameState.h"
#include "Misc/PackageName.h"
#include "Player/QPPlayerController.h"
#include "UObject/Package.h"
#include "UObject/PrimaryAssetId.h"

UQPRemoteCallObject* UQPRemoteCallObject::FindLocalOfClass(const UWorld* world, TSubclassOf<UQPRemoteCallObject> type)
{
	const AQPPlayerController* const player = Cast<AQPPlayerController>(GEngine->GetFirstLocalPlayerController(world));
	return player ? player->GetRemoteCallObjectOfClass(type) : nullptr;
}

AQPPlayerController* UQPRemoteCallObject::GetOwnerPlayerController() const
{
	return Cast<AQPPlayerController>(GetOuter());
}

AQPGameState* UQPRemoteCallObject::GetGameState() const
{
	return CastChecked<AQPGameState>(GetOwnerPlayerController()->GetWorld()->GetGameState());
}

AQPCharacterPlayer* UQPRemoteCallObject::GetOwnerPlayerCharacter() const
{
	return Cast<AQPCharacterPlayer>(GetOwnerPlayerController()->GetControlledCharacter());
}

bool UQPRemoteCallObject::ShouldRegisterRemoteCallObject(const AQPGameMode* gameMode) const
{
	return !gameMode->IsMainMenuGameMode();
}

FPrimaryAssetId UQPRemoteCallObject::GetPrimaryAssetId() const
{
	return FPrimaryAssetId(StaticClass()->GetFName(), FName(*FPackageName::GetShortName(GetPackage()->GetName())));
}

int32 UQPRemoteCallObject::GetFunctionCallspace(UFunction* function, FFrame* stack)
{
	if (HasAnyFlags(RF_ClassDefaultObject))
	{
		return FunctionCallspace::Local;
	}
	AQPPlayerController* const qpPC = GetOwnerPlayerController();
	check(qpPC);
	return qpPC->GetFunctionCallspace(function, stack);
}

bool UQPRemoteCallObject::CallRemoteFunction(UFunction* function, void* parameters, FOutParmRec* outParameters, FFrame* stack)
{
	check(!HasAnyFlags(RF_ClassDefaultObject));
	AQPPlayerController* const qpPC = GetOwnerPlayerController();
	check(qpPC);
	UNetDriver* const driver = qpPC->GetNetDriver();
	if (!driver)
	{
		return false;
	}
	driver->ProcessRemoteFunction(qpPC, function, parameters, outParameters, stack, this);
	return true;
}
