#include "Engine/Engine.h"
#include "FactoryTick/QPSignificanceManager.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Templates/Casts.h"

namespace
{
	UQPSignificanceManager* FindManager(const UObject* worldContext)
	{
		return UQPBlueprintFunctionLibrary::GetSignificanceManager(
			GEngine->GetWorldFromContextObject(worldContext, EGetWorldErrorMode::ReturnNull));
	}
}

UQPSignificanceManager* UQPBlueprintFunctionLibrary::GetSignificanceManager(const UWorld* world)
{
	return Cast<UQPSignificanceManager>(USignificanceManager::Get(world));
}

void UQPBlueprintFunctionLibrary::AddStaticSignificance(UObject* worldContext, UObject* object)
{
	if (UQPSignificanceManager* const manager = FindManager(worldContext))
	{
		manager->RegisterStaticObject(object, TEXT("StaticGainLossSignificance"), EPostSignificanceType::Sequential);
	}
}

void UQPBlueprintFunctionLibrary::RemoveStaticSignificance(UObject* worldContext, UObject* object)
{
	if (UQPSignificanceManager* const manager = FindManager(worldContext))
	{
		manager->RemoveStaticObject(object);
	}
}
