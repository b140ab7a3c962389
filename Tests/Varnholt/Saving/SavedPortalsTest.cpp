#include "Character/QPCharacterPlayer.h"
#include "Decor/Portals/QPBuildablePortal.h"
#include "Decor/Portals/QPBuildablePortalSatellite.h"
#include "EngineUtils.h"
#include "GameFramework/CharacterMovementComponent.h"
#include "Inventory/QPInventoryComponent.h"
#include "Map/QPActorRepresentation.h"
#include "Map/QPActorRepresentationManager.h"
#include "SavedGame.h"
#include "UObject/Property.h"

#include <gtest/gtest.h>

namespace
{
	template <typename T>
	T* Put(UWorld* world, const TCHAR* path, const FVector& place)
	{
		return CastChecked<T>(world->SpawnActor<AActor>(LoadClass<AActor>(nullptr, path), place, FRotator::ZeroRotator));
	}
	template <typename T, typename Value>
	void Set(T* object, const TCHAR* member, const Value& value)
	{
		*object->GetClass()->FindPropertyByName(member)->template ContainerPtrToValuePtr<Value>(object) = value;
	}
	template <typename T>
	T* Find(UWorld* world)
	{
		const TActorIterator<T> found(world);
		return found ? *found : nullptr;
	}
	constexpr const TCHAR* MainClass = TEXT("/Game/Portals/Build_Portal.Build_Portal_C");
	constexpr const TCHAR* FarClass = TEXT("/Game/Portals/Build_FarPortal.Build_FarPortal_C");
	const FVector FarPlace(20000, 0, 0);
}

TEST(SavedPortals, PlayersInsideAPortalArriveAfterLoading)
{
	{
		FSavedWorld world(TEXT("FlatGround"));
		AQPBuildablePortalBase* const main = Put<AQPBuildablePortalBase>(world, MainClass, FVector(2000, 0, 0));
		AQPBuildablePortalBase* const far = Put<AQPBuildablePortalBase>(world, FarClass, FarPlace);
		auto* const body = Put<AQPCharacterPlayer>(world, TEXT("/Game/Players/BP_Player.BP_Player_C"), FVector(2080, 0, 100));
		// The next world's clock starts at zero again, so the saved times must not depend on it.
		world.Step(0.1f, 200);
		body->GetCharacterMovement()->Velocity = FVector(-500, 0, 0);
		body->StartPortal(main, far);
		ASSERT_TRUE(body->IsInPortal());
		world.Step();
		Set(main, TEXT("mLinkedPortal"), TObjectPtr<AQPBuildablePortalBase>(far));
		Set(far, TEXT("mLinkedPortal"), TObjectPtr<AQPBuildablePortalBase>(main));
		Set(main, TEXT("mHeatUpComplete"), true);
		Set(main, TEXT("mCurrentHeatUpProgress"), 1.f);
		const AQPBuildablePortal* const portal = CastChecked<AQPBuildablePortal>(main);
		EXPECT_EQ(portal->GetFuelInventory()->AddStack(FInventoryStack(3, portal->GetFuelItemClass())), 3);
		world.Save(TEXT("OnTheWay"));
	}
	FSavedWorld world(TEXT("FlatGround"), TEXT("?loadgame=OnTheWay"));
	AQPCharacterPlayer* const body = Find<AQPCharacterPlayer>(world);
	ASSERT_TRUE(body);
	EXPECT_EQ(Find<AQPBuildablePortal>(world)->GetLinkedPortal(), Find<AQPBuildablePortalSatellite>(world));
	EXPECT_EQ(Find<AQPBuildablePortal>(world)->GetFuelInventory()->GetNumItems(nullptr), 3);
	EXPECT_TRUE(Find<AQPBuildablePortal>(world)->IsHeatUpComplete());
	EXPECT_TRUE(body->IsInPortal());
	EXPECT_TRUE(body->IsHidden());
	EXPECT_TRUE(world.StepUntil([&] { return !body->GetPortalData().Valid; }, 5));
	EXPECT_LT(FVector::Dist2D(body->GetActorLocation(), FarPlace), 300);
	EXPECT_NEAR(body->GetVelocity().X, 500, 1) << "out at the front, as fast as in";
	EXPECT_FALSE(body->IsHidden());
	world.Step(0.1f, 20);
	body->StartPortal(Find<AQPBuildablePortal>(world), Find<AQPBuildablePortalSatellite>(world));
	EXPECT_TRUE(body->IsInPortal()) << "nor does it keep others waiting";
}

TEST(SavedPortals, RemoveOneSidedLinks)
{
	{
		FSavedWorld world(TEXT("FlatGround"));
		auto* const main = Put<AQPBuildablePortalBase>(world, MainClass, FVector(2000, 0, 0));
		auto* const far = Put<AQPBuildablePortalBase>(world, FarClass, FarPlace);
		Set(main, TEXT("mLinkedPortal"), TObjectPtr<AQPBuildablePortalBase>(far));
		Set(main, TEXT("mIsPortalTraversable"), true);
		main->SetPortalName(FText::AsCultureInvariant(TEXT("Home")));
		world.Save(TEXT("HalfALink"));
		Set(main, TEXT("mLinkedPortal"), TObjectPtr<AQPBuildablePortalBase>());
		Set(main, TEXT("mIsPortalTraversable"), false);
	}
	FSavedWorld world(TEXT("FlatGround"), TEXT("?loadgame=HalfALink"));
	AQPBuildablePortal* const main = Find<AQPBuildablePortal>(world);
	ASSERT_TRUE(main);
	const UQPActorRepresentation* const mark = AQPActorRepresentationManager::Get(world)->FindActorRepresentation(main);
	ASSERT_TRUE(mark);
	EXPECT_EQ(mark->GetRepresentationText().ToString(), TEXT("Home"));
	EXPECT_FALSE(main->GetLinkedPortal());
	EXPECT_FALSE(main->IsPortalTraversable());
	IQPDismantleInterface::Execute_Dismantle(main);
}
