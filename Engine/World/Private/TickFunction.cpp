#include "Components/ActorComponent.h"
#include "Engine/Level.h"
#include "Engine/World.h"
#include "GameFramework/Actor.h"
#include "TickSchedule.h"

FTickFunction::FTickFunction(const FTickFunction& other)
{
	*this = other;
}

FTickFunction& FTickFunction::operator=(const FTickFunction& other)
{
	TickGroup = other.TickGroup;
	bTickEvenWhenPaused = other.bTickEvenWhenPaused;
	bCanEverTick = other.bCanEverTick;
	bStartWithTickEnabled = other.bStartWithTickEnabled;
	bAllowTickOnDedicatedServer = other.bAllowTickOnDedicatedServer;
	bRunOnAnyThread = other.bRunOnAnyThread;
	TickInterval = other.TickInterval;
	return *this;
}

FTickFunction::~FTickFunction()
{
	UnRegisterTickFunction();
}

void FTickFunction::RegisterTickFunction(ULevel* level)
{
	if (!Schedule && bCanEverTick)
	{
		UWorld* const world = level->OwningWorld;
		if (bAllowTickOnDedicatedServer || !world->IsNetMode(NM_DedicatedServer))
		{
			world->GetTickSchedule().Register(*this);
		}
	}
}

void FTickFunction::UnRegisterTickFunction()
{
	if (Schedule)
	{
		Schedule->Unregister(*this);
	}
}

void FTickFunction::SetTickFunctionEnable(bool enable)
{
	bEnabledByCall = true;
	bEnabled = enable;
	if (Schedule)
	{
		Schedule->SetEnabled(*this, enable);
	}
}

void FTickFunction::AddPrerequisite(UObject* owner, FTickFunction& function)
{
	const auto known = [&function](const FPrerequisite& other) { return other.Function == &function; };
	if (&function != this && !Prerequisites.ContainsByPredicate(known))
	{
		Prerequisites.Add({owner, &function});
	}
}

void FTickFunction::RemovePrerequisite(UObject* owner, FTickFunction& function)
{
	Prerequisites.RemoveAll([&function](const FPrerequisite& other) { return other.Function == &function; });
}

void FTickFunction::ExecuteTick(float, ELevelTick, ENamedThreads::Type, const FGraphEventRef&)
{
	unimplemented();
}

FString FTickFunction::DiagnosticMessage()
{
	return TEXT("unnamed tick function");
}

void FActorTickFunction::ExecuteTick(float deltaTime, ELevelTick tickType, ENamedThreads::Type, const FGraphEventRef&)
{
	if (Target)
	{
		Target->TickActor(deltaTime * Target->CustomTimeDilation, tickType, *this);
	}
}

FString FActorTickFunction::DiagnosticMessage()
{
	return GetFullNameSafe(Target) + TEXT("[TickActor]");
}

void FActorComponentTickFunction::ExecuteTick(float deltaTime, ELevelTick tickType, ENamedThreads::Type, const FGraphEventRef&)
{
	if (IsValid(Target) && Target->IsRegistered())
	{
		const AActor* const owner = Target->GetOwner();
		Target->TickComponent(owner ? deltaTime * owner->CustomTimeDilation : deltaTime, tickType, this);
	}
}

FString FActorComponentTickFunction::DiagnosticMessage()
{
	return GetFullNameSafe(Target) + TEXT("[TickComponent]");
}
