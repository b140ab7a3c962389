#include "Components/SkeletalMeshComponent.h"
#include "ContentBench.h"
#include "Engine/DamageEvents.h"
#include "Engine/SkeletalMesh.h"
#include "Equipment/QPHealthComponent.h"
#include "EquippedPlayers.h"
#include "Materials/MaterialInterface.h"

using Suits = FEquippedPlayersTest;

TEST_F(Suits, ProtectAndDressTheirWearerUntilTakenOff)
{
	FContentFolder content(TEXT("/Test/"));
	content.Write(TEXT("Suit.json"), R"({
		"Mat_Skin": { "type": "Material" },
		"Mat_Sleeves": { "type": "Material" },
		"Mat_Foil": { "type": "Material" },
		"Anim_Stiff": { "parent": "AnimInstance" },
		"BP_Suit": {
			"parent": "QPSuitBase",
			"components": { "Root": { "class": "SceneComponent" } },
			"mNeedsDefaultEquipmentMappingContext": false,
			"m1PAnimClass": "Anim_Stiff",
			"mReceivedDamageModifiers": [{ "DamageType": "Damage_Blow", "DamageModifier": 0.5 }],
			"mSuitMeshMaterials": [{ "SlotName": "Body", "Material": "Mat_Sleeves", "Material3P": "Mat_Foil" }]
		},
		"Desc_Suit": { "parent": "/Game/Equipment/Desc_SpringBoots", "mEquipmentClass": "BP_Suit" }
	})");
	AQPCharacterPlayer* const seen = Bench.FindCopy(*Ben, OnServer);
	UMaterialInterface* const skin = LoadObject<UMaterialInterface>(nullptr, TEXT("/Test/Mat_Skin.Mat_Skin"));
	USkeletalMesh* const mesh = NewObject<USkeletalMesh>();
	mesh->SetMaterials({FSkeletalMaterial(skin, TEXT("Body"))});
	for (AQPCharacterPlayer* const body : {Own, seen})
	{
		body->GetMesh1P()->SetSkeletalMesh(mesh);
		body->GetMesh3P()->SetSkeletalMesh(mesh);
	}
	const auto looks = [&]
	{
		const USkeletalMeshComponent* const arms = Own->GetMesh1P();
		return GetNameSafe(arms->GetMaterial(0)) + TEXT(" ") + GetNameSafe(seen->GetMesh3P()->GetMaterial(0)) + TEXT(" ") +
			   GetNameSafe(arms->GetAnimClass());
	};
	UQPInventoryComponentEquipment* const back = OnServer->GetEquipmentSlot(EEquipmentSlot::ES_BACK);
	ASSERT_EQ(looks(), TEXT("Mat_Skin Mat_Skin Anim_Arms_C"));
	ASSERT_EQ(back->AddStack(FInventoryStack(1, LoadClass<UQPItemDescriptor>(nullptr, TEXT("/Test/Desc_Suit.Desc_Suit_C")))), 1);
	EXPECT_TRUE(PlayUntil([&] { return looks() == TEXT("Mat_Sleeves Mat_Foil Anim_Stiff_C"); })) << looks();
	const auto hurt = [&]
	{
		const float before = OnServer->GetHealthComponent()->GetCurrentHealth();
		OnServer->TakeDamage(10, FDamageEvent(LoadSample<UDamageType>(TEXT("Players/Damage_Blow"))), nullptr, nullptr);
		return before - OnServer->GetHealthComponent()->GetCurrentHealth();
	};
	EXPECT_EQ(hurt(), 5);
	back->Empty();
	EXPECT_TRUE(PlayUntil([&] { return looks() == TEXT("Mat_Skin Mat_Skin Anim_Arms_C"); })) << looks();
	EXPECT_EQ(hurt(), 10);
}
