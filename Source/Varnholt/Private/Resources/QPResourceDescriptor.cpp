#include "Resources/QPResourceDescriptor.h"

#include "Engine/StaticMesh.h"
#include "Engine/Texture2D.h"
#include "Materials/Material.h"
#include "Materials/MaterialInstance.h"
#include "Particles/ParticleSystem.h"

bool UQPResourceDescriptor::CanBeHandMined(TSubclassOf<UQPResourceDescriptor> inClass)
{
	const UQPResourceDescriptor* const resource = inClass.GetDefaultObject();
	return resource && resource->mForm == EResourceForm::RF_SOLID;
}

float UQPResourceDescriptor::GetCollectSpeedMultiplier(TSubclassOf<UQPResourceDescriptor> inClass)
{
	const UQPResourceDescriptor* const resource = inClass.GetDefaultObject();
	return resource ? resource->mCollectSpeedMultiplier : -1;
}

UStaticMesh* UQPResourceDescriptor::GetDepositMesh(TSubclassOf<UQPResourceDescriptor> inClass)
{
	const UQPResourceDescriptor* const resource = inClass.GetDefaultObject();
	return resource ? resource->mDepositMesh.Get() : nullptr;
}

UMaterialInstance* UQPResourceDescriptor::GetDepositMaterial(TSubclassOf<UQPResourceDescriptor> inClass)
{
	const UQPResourceDescriptor* const resource = inClass.GetDefaultObject();
	return resource ? resource->mDepositMaterial.Get() : nullptr;
}

UMaterial* UQPResourceDescriptor::GetDecalMaterial(TSubclassOf<UQPResourceDescriptor> inClass)
{
	const UQPResourceDescriptor* const resource = inClass.GetDefaultObject();
	return resource ? resource->mDecalMaterial.Get() : nullptr;
}

float UQPResourceDescriptor::GetDecalSize(TSubclassOf<UQPResourceDescriptor> inClass)
{
	const UQPResourceDescriptor* const resource = inClass.GetDefaultObject();
	return resource ? resource->mDecalSize : -1;
}

FLinearColor UQPResourceDescriptor::GetPingColor(TSubclassOf<UQPResourceDescriptor> inClass)
{
	const UQPResourceDescriptor* const resource = inClass.GetDefaultObject();
	return resource ? resource->mPingColor : FLinearColor::Red;
}

UTexture2D* UQPResourceDescriptor::GetCompasTexture(TSubclassOf<UQPResourceDescriptor> inClass)
{
	const UQPResourceDescriptor* const resource = inClass.GetDefaultObject();
	return resource ? resource->mCompassTexture.Get() : nullptr;
}

UParticleSystem* UQPResourceDescriptor::GetManualMiningParticle(TSubclassOf<UQPResourceDescriptor> inClass)
{
	const UQPResourceDescriptor* const resource = inClass.GetDefaultObject();
	return resource ? resource->mManualMiningParticle.Get() : nullptr;
}

UParticleSystem* UQPResourceDescriptor::GetFactoryMiningParticle(TSubclassOf<UQPResourceDescriptor> inClass)
{
	const UQPResourceDescriptor* const resource = inClass.GetDefaultObject();
	return resource ? resource->mFactoryMiningParticle.Get() : nullptr;
}

UParticleSystem* UQPResourceDescriptor::GetDestroyedParticle(TSubclassOf<UQPResourceDescriptor> inClass)
{
	const UQPResourceDescriptor* const resource = inClass.GetDefaultObject();
	return resource ? resource->mDestroyedParticle.Get() : nullptr;
}

FName UQPResourceDescriptor::GetManualMiningAudioName(TSubclassOf<UQPResourceDescriptor> inClass)
{
	const UQPResourceDescriptor* const resource = inClass.GetDefaultObject();
	return resource ? resource->mManualMiningAudioName : FName(TEXT("Metal"));
}
