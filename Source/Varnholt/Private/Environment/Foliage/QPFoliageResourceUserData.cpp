#include "Environment/Foliage/QPFoliageResourceUserData.h"

#include "Engine/StaticMesh.h"
#include "Environment/Foliage/QPFoliageIdentifier.h"
#include "Templates/Casts.h"

void UQPFoliageResourceUserData::PostLoad()
{
	Super::PostLoad();
	if (mFoliageIdentifiers.IsEmpty())
	{
		mFoliageIdentifiers.Add(UQPFoliageIdentifier_Pickupable::StaticClass());
	}
	mFoliageIdentifiers.RemoveAll([](const TSubclassOf<UQPFoliageIdentifier>& identifier) { return !identifier; });
}

FText UQPFoliageResourceUserData::GetLookAtText() const
{
	FText text;
	for (const FItemDropWithChance& item : mPickupItems)
	{
		if (item.DropChance >= 1.f)
		{
			const FText name = UQPItemDescriptor::GetItemName(item.Drop.ItemClass);
			text =
				text.IsEmpty()
					? FText::Format(NSLOCTEXT("Foliage", "FoliageName", "{0}"), name)
					: FText::Format(FText::FromStringTable(TEXT("General_UI"), TEXT("World/Foliage/LookAtDescription/Pattern")),
						  text, name);
		}
	}
	return text.IsEmpty() ? FText::FromString(TEXT("No item in foliage")) : text;
}

bool UQPFoliageResourceUserData::IdentifiesWith(TSubclassOf<UQPFoliageIdentifier> identifier) const
{
	return !identifier || mFoliageIdentifiers.ContainsByPredicate([&identifier](const TSubclassOf<UQPFoliageIdentifier>& own)
							  { return own && own->IsChildOf(identifier.Get()); });
}

UParticleSystem* UQPFoliageResourceUserData::GetExplosionDestroyedEffect() const
{
	return mExplosionDestroyedEffect ? mExplosionDestroyedEffect
		   : mVehicleDestroyedEffect ? mVehicleDestroyedEffect
									 : mPickupEffect;
}

const UQPFoliageResourceUserData* UQPFoliageResourceUserData::Find(const UStaticMesh* mesh)
{
	return Find(mesh, [](const UQPFoliageResourceUserData&) { return true; });
}

const UQPFoliageResourceUserData* UQPFoliageResourceUserData::Find(
	const UStaticMesh* mesh, TFunctionRef<bool(const UQPFoliageResourceUserData&)> fits)
{
	const TArray<TObjectPtr<UAssetUserData>>* const all = IsValid(mesh) ? mesh->GetAssetUserDataArray() : nullptr;
	for (const UAssetUserData* const data : all ? *all : TArray<TObjectPtr<UAssetUserData>>())
	{
		const UQPFoliageResourceUserData* const resources = Cast<UQPFoliageResourceUserData>(data);
		if (resources && fits(*resources))
		{
			return resources;
		}
	}
	return nullptr;
}

bool UQPFoliageResourceUserData::GetIsCaveTypeByMesh(const UStaticMesh* mesh)
{
	const UQPFoliageResourceUserData* const data = Find(mesh);
	return data && data->bIsCaveMesh;
}

EProximityEffectTypes UQPFoliageResourceUserData::GetProximityEffectTypeByMesh(const UStaticMesh* mesh)
{
	const UQPFoliageResourceUserData* const data = Find(mesh);
	return data ? data->EffectCategory : EProximityEffectTypes::PET_None;
}

TArray<int32> UQPFoliageResourceUserData::GetProximityEffectIdsByMesh(const UStaticMesh* mesh)
{
	const UQPFoliageResourceUserData* const data = Find(mesh);
	return data ? data->FoliageTypeIDs : TArray<int32>();
}

bool UQPFoliageResourceUserData::MeshHasIdentifier(const UStaticMesh* mesh, TSubclassOf<UQPFoliageIdentifier> identifier)
{
	return Find(mesh, [&identifier](const UQPFoliageResourceUserData& data) { return data.IdentifiesWith(identifier); }) !=
		   nullptr;
}
