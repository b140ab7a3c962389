#include "Components/ActorComponent.h"
#include "Engine/NetConnection.h"
#include "Engine/NetDriver.h"
#include "Engine/World.h"
#include "GameFramework/Actor.h"
#include "UObject/Class.h"

// Remote function calls: decides whether a function of an actor or a component runs on the server, on clients, or on both.

int32 AActor::GetFunctionCallspace(UFunction* function, FFrame*)
{
	if (!function->HasAnyFunctionFlags(FUNC_Net))
	{
		const bool runsHere =
			function->HasAnyFunctionFlags(FUNC_BlueprintCosmetic) ? GetNetMode() != NM_DedicatedServer : HasAuthority();
		return runsHere ? FunctionCallspace::Local : FunctionCallspace::Absorbed;
	}
	const UNetDriver* const driver = IsTemplate() ? nullptr : GetNetDriver();
	if (!driver)
	{
		return FunctionCallspace::Local;
	}
	const bool isServerCall = function->HasAnyFunctionFlags(FUNC_NetServer);
	if (!driver->IsServer())
	{
		return !isServerCall        ? FunctionCallspace::Local
			   : HasLocalNetOwner() ? FunctionCallspace::Remote
									: FunctionCallspace::Absorbed;
	}
	if (isServerCall)
	{
		return FunctionCallspace::Local;
	}
	if (function->HasAnyFunctionFlags(FUNC_NetMulticast))
	{
		return FunctionCallspace::Local | FunctionCallspace::Remote;
	}
	return GetNetConnection()   ? FunctionCallspace::Remote
		   : HasLocalNetOwner() ? FunctionCallspace::Local
								: FunctionCallspace::Absorbed;
}

bool AActor::CallRemoteFunction(UFunction* function, void* parameters, FOutParmRec* outParameters, FFrame* stack)
{
	UNetDriver* const driver = GetNetDriver();
	if (driver)
	{
		driver->ProcessRemoteFunction(this, function, parameters, outParameters, stack);
	}
	return driver != nullptr;
}

int32 UActorComponent::GetFunctionCallspace(UFunction* function, FFrame* stack)
{
	AActor* const owner = GetOwner();
	return owner ? owner->GetFunctionCallspace(function, stack) : int32(FunctionCallspace::Local);
}

bool UActorComponent::CallRemoteFunction(UFunction* function, void* parameters, FOutParmRec* outParameters, FFrame* stack)
{
	AActor* const owner = GetOwner();
	UNetDriver* const driver = owner ? owner->GetNetDriver() : nullptr;
	if (driver)
	{
		driver->ProcessRemoteFunction(owner, function, parameters, outParameters, stack, this);
	}
	return driver != nullptr;
}
