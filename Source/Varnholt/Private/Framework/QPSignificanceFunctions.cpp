#include "Engine/Engine.h"
#include "FactoryTick/QPSignificanceInterface.h"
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

	UQPSignificanceManager* FindEnabledManager(const UObject* worldContext)
	{
		UQPSignificanceManager* const manager = FindManager(worldContext);
		return manager && manager->mIsEnabled ? manager : nullptr;
	}

	/** Returns true if the object implements IQPSignificanceInterface, either in C++ or in its Blueprint class. */
	bool HasInterface(const UObject* object)
	{
		return object && object->GetClass()->ImplementsInterface(UQPSignificanceInterface::StaticClass());
	}

	void Add(UObject* worldContext, UObject* object, EQPSignificanceType type)
	{
		if (!HasInterface(object))
		{
			return;
		}
		UQPSignificanceManager* const manager = FindEnabledManager(worldContext);
		if (!manager)
		{
			IQPSignificanceInterface::Execute_GainedSignificance(object);
			return;
		}
		if (IQPSignificanceInterface* const significant = Cast<IQPSignificanceInterface>(object))
		{
			significant->SetupForSignificance();
		}
		manager->RegisterSignificanceObject(object, type);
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

// Objects that are registered with a significance type

void UQPBlueprintFunctionLibrary::AddAudioVolumeToSignificanceManager(UObject* worldContext, UObject* object)
{
	Add(worldContext, object, EQPSignificanceType::AudioVolume);
}

void UQPBlueprintFunctionLibrary::AddGenericTickObjectToSignificanceManager(UObject* worldContext, UObject* object)
{
	Add(worldContext, object, EQPSignificanceType::GenericTick);
}

void UQPBlueprintFunctionLibrary::AddConveyorBeltToSignificanceManager(UObject* worldContext, UObject* object)
{
	Add(worldContext, object, EQPSignificanceType::ConveyorBelt);
}

void UQPBlueprintFunctionLibrary::AddFactoryObjectToSignificanceManager(UObject* worldContext, UObject* object)
{
	Add(worldContext, object, EQPSignificanceType::Factory);
}

void UQPBlueprintFunctionLibrary::AddAmbientSoundSplineToSignificanceManager(UObject* worldContext, UObject* object)
{
	Add(worldContext, object, EQPSignificanceType::AmbientSoundSpline);
}

void UQPBlueprintFunctionLibrary::AddTrainToSignificanceManager(UObject* worldContext, UObject* object)
{
	Add(worldContext, object, EQPSignificanceType::TrainSignificance);
}

void UQPBlueprintFunctionLibrary::AddPipelineToSignificanceManager(UObject* worldContext, UObject* object)
{
	Add(worldContext, object, EQPSignificanceType::PipelineSignificance);
}

void UQPBlueprintFunctionLibrary::AddGainSignificanceObjectToSignificanceManager(
	UObject* worldContext, UObject* object, float desiredDistance)
{
	Add(worldContext, object, UQPSignificanceManager::GetClosestGainSignificanceData(object, desiredDistance).SignificanceType);
}

void UQPBlueprintFunctionLibrary::RemoveFromSignificanceManagerGeneric(UObject* worldContext, UObject* object)
{
	UQPSignificanceManager* const manager = HasInterface(object) ? FindEnabledManager(worldContext) : nullptr;
	if (manager)
	{
		manager->UnregisterObject(object);
	}
}

void UQPBlueprintFunctionLibrary::RemoveAudioVolumeFromSignificanceManager(UObject* worldContext, UObject* object)
{
	RemoveFromSignificanceManagerGeneric(worldContext, object);
}

void UQPBlueprintFunctionLibrary::RemoveGenericTickObjectFromSignificanceManager(UObject* worldContext, UObject* object)
{
	RemoveFromSignificanceManagerGeneric(worldContext, object);
}

void UQPBlueprintFunctionLibrary::RemoveConveyorBeltFromSignificanceManager(UObject* worldContext, UObject* object)
{
	RemoveFromSignificanceManagerGeneric(worldContext, object);
}

void UQPBlueprintFunctionLibrary::RemoveFactoryObjectFromSignificanceManager(UObject* worldContext, UObject* object)
{
	RemoveFromSignificanceManagerGeneric(worldContext, object);
}

void UQPBlueprintFunctionLibrary::RemoveAmbientSoundSplineFromSignificanceManager(UObject* worldContext, UObject* object)
{
	RemoveFromSignificanceManagerGeneric(worldContext, object);
}

void UQPBlueprintFunctionLibrary::RemoveTrainFromSignificanceManager(UObject* worldContext, UObject* object)
{
	RemoveFromSignificanceManagerGeneric(worldContext, object);
}

void UQPBlueprintFunctionLibrary::RemoveGainSignificanceObjectFromSignificanceManager(UObject* worldContext, UObject* object)
{
	RemoveFromSignificanceManagerGeneric(worldContext, object);
}

// Objects for which the server checks whether any player is near

void UQPBlueprintFunctionLibrary::AddToServerSideSignificanceOctTree(UObject* object)
{
	if (UQPSignificanceManager* const manager = FindManager(object))
	{
		manager->AddObjectToSignificanceOctTree(object);
	}
}

void UQPBlueprintFunctionLibrary::RemoveFromServerSideSignificanceOctTree(UObject* object)
{
	if (UQPSignificanceManager* const manager = FindManager(object))
	{
		manager->RemoveObjectFromSignificanceOctTree(object);
	}
}
