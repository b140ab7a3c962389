#include "Items/QPConsumableDescriptor.h"

#include "AkAudioEvent.h"
#include "Character/QPCharacterPlayer.h"
#include "Engine/SkeletalMesh.h"
#include "Engine/StaticMesh.h"

USkeletalMesh* UQPConsumableDescriptor::GetFPOverrideMesh(TSubclassOf<UQPItemDescriptor> inClass)
{
	const UQPConsumableDescriptor* const consumable = Cast<UQPConsumableDescriptor>(inClass.GetDefaultObject());
	return consumable ? consumable->mFPOverrideMesh.Get() : nullptr;
}

UStaticMesh* UQPConsumableDescriptor::GetTPOverrideMesh(TSubclassOf<UQPItemDescriptor> inClass)
{
	const UQPConsumableDescriptor* const consumable = Cast<UQPConsumableDescriptor>(inClass.GetDefaultObject());
	return consumable ? consumable->mTPOverrideMesh.Get() : nullptr;
}
