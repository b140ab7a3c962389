#include "Customization/QPPlayerCustomizationDesc.h"

#include "Equipment/QPEquipment.h"

/** Returns a member of the class defaults. If the class is null, returns the native default. */
template <typename KindType, typename DescType, typename ValueType>
static const ValueType& Read(const TSubclassOf<DescType>& type, ValueType KindType::*member)
{
	const DescType* const defaults = type.GetDefaultObject();
	return (defaults ? defaults : GetDefault<DescType>())->*member;
}

bool UQPPlayerCustomizationDesc::IsUnlockedByDefault(TSubclassOf<UQPPlayerCustomizationDesc> Desc)
{
	return Read(Desc, &UQPPlayerCustomizationDesc::mIsUnlockedByDefault);
}

bool UQPPlayerCustomizationDesc::IsVisibleByDefault(TSubclassOf<UQPPlayerCustomizationDesc> Desc)
{
	return Read(Desc, &UQPPlayerCustomizationDesc::mIsVisibleOnDefault);
}

UStaticMesh* UQPPlayerHelmetCustomizationDesc::GetHelmetMesh(TSubclassOf<UQPPlayerHelmetCustomizationDesc> Desc)
{
	return Read(Desc, &UQPPlayerHelmetCustomizationDesc::mMesh);
}

FTransform UQPPlayerHelmetCustomizationDesc::GetHelmetOffset(TSubclassOf<UQPPlayerHelmetCustomizationDesc> Desc)
{
	return Read(Desc, &UQPPlayerHelmetCustomizationDesc::mOffset);
}

TArray<UMaterialInterface*> UQPPlayerHelmetCustomizationDesc::GetHelmetMaterialOverrides(
	TSubclassOf<UQPPlayerHelmetCustomizationDesc> Desc)
{
	return TArray<UMaterialInterface*>(Read(Desc, &UQPPlayerHelmetCustomizationDesc::mMaterialOverrides));
}

FName UQPPlayerHelmetCustomizationDesc::GetHelmetSocketName(TSubclassOf<UQPPlayerHelmetCustomizationDesc> Desc)
{
	return Read(Desc, &UQPPlayerHelmetCustomizationDesc::SocketName);
}

USkeletalMesh* UQPPlayerTrinketCustomizationDesc::GetTrinketChainMesh(TSubclassOf<UQPPlayerTrinketCustomizationDesc> Desc)
{
	return Read(Desc, &UQPPlayerTrinketCustomizationDesc::mTrinketChainMesh);
}

FName UQPPlayerTrinketCustomizationDesc::GetTrinketChainSocketName(TSubclassOf<UQPPlayerTrinketCustomizationDesc> Desc)
{
	return Read(Desc, &UQPPlayerTrinketCustomizationDesc::mTrinketChainSocketName);
}

UStaticMesh* UQPPlayerTrinketCustomizationDesc::GetTrinketMesh(TSubclassOf<UQPPlayerTrinketCustomizationDesc> Desc)
{
	return Read(Desc, &UQPPlayerTrinketCustomizationDesc::mTrinketMesh);
}

FName UQPPlayerTrinketCustomizationDesc::GetTrinketSocketName(TSubclassOf<UQPPlayerTrinketCustomizationDesc> Desc)
{
	return Read(Desc, &UQPPlayerTrinketCustomizationDesc::mTrinketSocketName);
}

TArray<UMaterialInterface*> UQPPlayerEquipmentSkinCustomizationDesc::GetSkinMaterial(
	TSubclassOf<UQPPlayerEquipmentSkinCustomizationDesc> Desc, bool bFirstPerson, TArray<FName>& ExpectedComponentNames)
{
	const UQPPlayerEquipmentSkinCustomizationDesc* const skin = Desc.GetDefaultObject();
	if (!skin)
	{
		return {};
	}
	ExpectedComponentNames = skin->MeshNames;
	return TArray<UMaterialInterface*>(bFirstPerson ? skin->mFirstPersonMaterialData : skin->mMaterialData);
}

bool UQPPlayerEquipmentSkinCustomizationDesc::IsSkinSupportedForEquipment(
	TSubclassOf<UQPPlayerEquipmentSkinCustomizationDesc> Desc, TSubclassOf<AQPEquipment> TargetEquipment)
{
	const UQPPlayerEquipmentSkinCustomizationDesc* const skin = Desc.GetDefaultObject();
	return skin && skin->EquipmentClass == TargetEquipment && !skin->mMaterialData.IsEmpty();
}
