#include "Async/TaskGraphInterfaces.h"
#include "Components/Image.h"
#include "Components/StaticMeshComponent.h"
#include "Engine/Texture2D.h"
#include "EngineUtils.h"
#include "Framework/QPGameMode.h"
#include "HAL/IConsoleManager.h"
#include "Interface/QPGameUI.h"
#include "Interface/QPHUD.h"
#include "Interface/QPIconLibrary.h"
#include "Interface/QPInteractWidget.h"
#include "Inventory/QPInventoryComponentEquipment.h"
#include "JoinedPlayers.h"
#include "Map/QPActorRepresentation.h"
#include "Map/QPActorRepresentationManager.h"
#include "Map/QPAttentionPingActor.h"
#include "Map/QPMapFunctionLibrary.h"
#include "Map/QPMapManager.h"
#include "Progression/QPUnlockSubsystem.h"
#include "SampleChoice.h"
#include "SampleContent.h"
#include "ScreenKeys.h"
#include "Settings/QPMapCompassSettings.h"
#include "UObject/Property.h"
#include "Widgets/SWidget.h"

// The map, and the marks on it, as players see them

namespace
{
	class Map : public FJoinedPlayersTest
	{
	protected:
		Map() : FJoinedPlayersTest(TEXT("Camp")) {}

		static uint8 GetKnown(const UWorld* world, const FVector& place)
		{
			const AQPMapManager* const map = AQPMapManager::Get(world);
			return map ? map->GetFogOfWar().GetKnown(UQPMapFunctionLibrary::GetNormalizedPosition(
							 UQPMapFunctionLibrary::GetMinimapCaptureActor(map), place))
					   : 0;
		}
		/**
		 * Returns the marks on the player's compass that the client has added itself, such as "Cave, edge Spring". Marks with "edge" stay
		 * at the edge of the compass when the player looks elsewhere.
		 */
		FString GetCompass(const FNetMachine& player) const
		{
			TArray<FString> texts;
			for (const FCompassEntry& entry : GetController(player)->GetHUD<AQPHUD>()->GetCompassEntries())
			{
				if (entry.RepresentingActor && entry.RepresentingActor->IsLocal() && entry.bVisible)
				{
					texts.Add((entry.bIsImportant ? TEXT("edge ") : TEXT("")) + entry.Text.ToString());
				}
			}
			texts.Sort();
			return FString::Join(texts, TEXT(", "));
		}
		void Go(const TCHAR* player, const FVector& place)
		{
			FindOnServer(player)->GetPawn()->SetActorLocation(place);
			Bench.Step(48);
		}
	};
}

TEST_F(Map, RevealsPlacesThatAnyPlayerVisited)
{
	const FVector home(0, 0, 100);
	const FVector corner(40000, 40000, 100);
	FNetMachine& ann = Join(TEXT("Ann"));
	EXPECT_TRUE(Bench.StepUntil([&] { return GetKnown(Bench.Server, home) == 255 && GetKnown(ann, home) == 255; }));
	EXPECT_EQ(GetKnown(ann, corner), 0);

	const UTexture2D* const picture = AQPMapManager::Get(ann)->GetFogOfWarTexture();
	Go(TEXT("Ann"), corner);
	EXPECT_EQ(GetKnown(ann, corner), 255);
	EXPECT_EQ(GetKnown(ann, corner + FVector(0, -40000, 0)), 0);
	EXPECT_EQ(picture->GetPixels(), AQPMapManager::Get(ann)->GetFogOfWar().GetPixels());
	Go(TEXT("Ann"), corner - FVector(19000, 0, 0));
	EXPECT_EQ(GetKnown(ann, corner), 255) << "also at the dim edge of what she sees now";
	Go(TEXT("Ann"), home);
	const FVector thirdCorner(-40000, -40000, 100);
	Go(TEXT("Ann"), thirdCorner);
	EXPECT_EQ(GetKnown(ann, thirdCorner), 255) << "however much she has seen before";

	// Players who join later also get the explored map, even in a later session.
	EXPECT_TRUE(Bench.StepUntil([&, &ben = Join(TEXT("Ben"))] { return GetKnown(ben, corner) == 255; }));
	IConsoleManager::Get().FindConsoleVariable(TEXT("Map.EnableASyncFOWCalculations"))->Set(true);
	const FVector otherCorner(-40000, 40000, 100);
	Go(TEXT("Ann"), otherCorner);
	EXPECT_TRUE(Bench.StepUntil([&] { return GetKnown(ann, otherCorner) == 255; }));
	Bench.Server->GetAuthGameMode<AQPGameMode>()->TriggerWorldSave(TEXT("Explored"));
	WaitForBackgroundTasks();
	Bench.Server.Browse(TEXT("memory://Camp?listen?loadgame=Explored"));
	EXPECT_TRUE(Bench.StepUntil(
		[&, &cid = Join(TEXT("Cid"))] { return GetKnown(cid, corner) == 255 && GetKnown(cid, otherCorner) == 255; }));
}

TEST_F(Map, MarkersAreShownOnTheCompass)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	FNetMachine& ben = Join(TEXT("Ben"));
	const auto shows = [&](const FNetMachine& player, const TCHAR* marks)
	{ return Bench.StepUntil([&] { return GetCompass(player) == marks; }); };
	FMapMarker spring;
	spring.Name = TEXT("Spring");
	FMapMarker cave;
	cave.Name = TEXT("Cave");
	cave.Location = FVector(3000, 0, 0);
	cave.CompassViewDistance = ECompassViewDistance::CVD_Near;
	ann.Do(
		[&]
		{
			AQPMapManager::Get(ann)->AddNewMapMarker(spring, spring);
			AQPMapManager::Get(ann)->AddNewMapMarker(cave, cave);
		});
	EXPECT_TRUE(shows(ben, TEXT("Cave"))) << GetCompass(ben);
	// Ben looks toward the cave from near and from far away.
	GetController(ben)->SetControlRotation(FRotator(0, 180, 0));
	for (const double distance : {9000., 12000.})
	{
		Go(TEXT("Ben"), cave.Location + FVector(distance, 0, 100));
		const FCompassEntry* const entry = GetController(ben)->GetHUD<AQPHUD>()->GetCompassEntries().FindByPredicate(
			[](const FCompassEntry& mark) { return mark.Text.ToString() == TEXT("Cave"); });
		EXPECT_EQ(entry && entry->Alpha > 0, distance < 10000) << distance;
	}

	// All players see the highlighted mark, until its player highlights another one or leaves.
	ann.Do([&] { AQPMapManager::Get(ann)->HighlightMapMarker(GetController(ann), spring); });
	EXPECT_TRUE(shows(ben, TEXT("Cave, edge Spring"))) << GetCompass(ben);
	ann.Do([&] { AQPMapManager::Get(ann)->HighlightMapMarker(GetController(ann), cave); });
	EXPECT_TRUE(shows(ben, TEXT("edge Cave"))) << GetCompass(ben);
	// A tall beam stands at the highlighted place.
	TArray<UStaticMeshComponent*> meshes;
	AQPMapManager::Get(ben)->GetComponents(meshes);
	const FVector beam = UQPMapCompassSettings::Get()->mHighlightMarkerMeshScale;
	EXPECT_TRUE(meshes.ContainsByPredicate([&](const UStaticMeshComponent* mesh)
		{ return mesh->GetComponentScale().Equals(beam) && mesh->GetComponentLocation().Equals(cave.Location); }));
	GetController(ben)->SetControlRotation(FRotator::ZeroRotator);
	Bench.Step(2);
	const FCompassEntry* const behind = GetController(ben)->GetHUD<AQPHUD>()->GetCompassEntries().FindByPredicate(
		[](const FCompassEntry& mark) { return mark.Text.ToString() == TEXT("Cave"); });
	EXPECT_TRUE(behind && behind->Alpha > 0 && behind->Offset > 0 && behind->Offset < 1);
	GetController(ann)->SetControlRotation(FRotator(-45, 0, 0));
	Bench.Step(2);
	ann.GetScreen().Tap(EKeys::MiddleMouseButton);
	EXPECT_TRUE(shows(ben, TEXT("edge Cave, edge Look there"))) << GetCompass(ben);
	EXPECT_TRUE(shows(ben, TEXT("edge Cave"))) << "a ping ends by itself";
	Bench.RemoveClient(ann);
	EXPECT_TRUE(Bench.StepUntil([&] { return GetCompass(ben) == TEXT("Cave"); }, 200)) << GetCompass(ben);
	const auto countFlags = [&ben]
	{
		int32 count = 0;
		AQPMapManager::Get(ben)->ForEachComponent<UStaticMeshComponent>(false, [&count](UStaticMeshComponent*) { ++count; });
		return count;
	};
	// Players see the flags while they hold the key for marking places.
	const auto isFlagSeen = [&]
	{
		bool isSeen = false;
		AQPMapManager::Get(ben)->ForEachComponent<UStaticMeshComponent>(false, [&](const UStaticMeshComponent* flag)
			{ isSeen |= flag->IsVisible() && flag->GetComponentLocation() == cave.Location; });
		return isSeen;
	};
	EXPECT_FALSE(isFlagSeen());
	ben.GetScreen().Press(EKeys::K);
	EXPECT_TRUE(Bench.StepUntil(isFlagSeen));
	ben.GetScreen().Release(EKeys::K);
	EXPECT_TRUE(Bench.StepUntil([&] { return !isFlagSeen(); }));
	const int32 numFlags = countFlags();
	ben.Do([&] { AQPMapManager::Get(ben)->RemoveMapMarker(cave); });
	EXPECT_TRUE(shows(ben, TEXT(""))) << GetCompass(ben);
	EXPECT_EQ(countFlags(), numFlags - 1);
	EXPECT_TRUE(Bench.StepUntil([&] { return !AQPMapManager::Get(Bench.Server)->FindMapMarkerAt(cave.Location); }));
}

TEST_F(Map, HighlightedMarkersFollowTheirTarget)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	Join(TEXT("Ben"));
	FNetMachine& cid = Join(TEXT("Cid"));
	const AQPPlayerState* const annSeenByCid = Bench.FindCopy(cid, FindOnServer(TEXT("Ann")));
	const auto findSign = [&]
	{
		const FHighlightedMarker* const sign = AQPMapManager::Get(cid)->FindHighlightedMarker(annSeenByCid);
		return sign && sign->Mesh && sign->Mesh->IsVisible() ? sign->Mesh->GetComponentLocation() : FVector::ZeroVector;
	};
	const FVector place(0, 4000, 100);
	AQPCharacterPlayer* const body = FindOnServer(TEXT("Ben"))->GetPawn<AQPCharacterPlayer>();
	ann.Do(
		[&]
		{
			AQPMapManager::Get(ann)->HighlightRepresentation(
				GetController(ann), AQPActorRepresentationManager::Get(ann)->FindActorRepresentation(Bench.FindCopy(ann, body)));
		});
	EXPECT_TRUE(Bench.StepUntil([&] { return !findSign().IsZero(); }));
	const TWeakObjectPtr<UStaticMeshComponent> mesh(AQPMapManager::Get(cid)->FindHighlightedMarker(annSeenByCid)->Mesh);
	body->SetActorLocation(place);
	EXPECT_TRUE(Bench.StepUntil([&] { return FVector::Dist(findSign(), body->GetActorLocation()) < 200; })) << findSign();
	body->Destroy();
	EXPECT_TRUE(Bench.StepUntil([&] { return findSign().IsZero(); }));
	EXPECT_FALSE(mesh.IsValid());
}

TEST_F(Map, OpensOnlyAfterUnlockingAndReactsToClicks)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	const UQPGameUI* const screen = GetController(ann)->GetGameUI();
	// Locks the map as in a new game, where players have to unlock it first.
	AQPUnlockSubsystem* const unlocks = AQPUnlockSubsystem::Get(Bench.Server);
	FindFProperty<FBoolProperty>(unlocks->GetClass(), TEXT("mIsMapUnlocked"))->SetPropertyValue_InContainer(unlocks, false);
	ASSERT_TRUE(Bench.StepUntil([&] { return !AQPUnlockSubsystem::Get(ann)->GetIsMapUnlocked(); }));
	ann.GetScreen().Tap(EKeys::M);
	Bench.Step(4);
	EXPECT_FALSE(screen->HasActiveInteractWidget()) << "nobody has a map yet";
	ExpectOnScreen(Bench, ann, TEXT("Buy \"Maps on the Wall\" at the terminal"));
	AQPUnlockSubsystem::Get(Bench.Server)->UnlockMap();
	EXPECT_TRUE(Bench.StepUntil([&] { return AQPUnlockSubsystem::Get(ann)->GetIsMapUnlocked(); }));
	ann.GetScreen().Tap(EKeys::M);
	ASSERT_TRUE(Bench.StepUntil([&] { return screen->HasActiveInteractWidget(); }));
	UImage* const picture = Cast<UImage>(screen->GetInteractWidgetStack()[0]->GetWidgetFromName(TEXT("Map")));
	ASSERT_TRUE(picture);
	EXPECT_EQ(picture->GetBrush().GetResourceObject(), AQPMapManager::Get(ann)->GetFogOfWarTexture());

	// Far in the east. The picture shows one square kilometer, and this place lies near its right edge.
	const FGeometry frame = FGeometry::MakeRoot(FVector2D(200, 100));
	picture->TakeWidget()->SetGeometry(frame, frame);
	ann.GetScreen().PointAt(picture->TakeWidget());
	ann.GetScreen().MoveMouse(FVector2D(180, 50));
	ann.GetScreen().Tap(EKeys::LeftMouseButton);
	ann.GetScreen().Tap(EKeys::MiddleMouseButton);
	EXPECT_TRUE(Bench.StepUntil([&] { return bool(TActorIterator<AQPAttentionPingActor>(Bench.Server)); }));
	const FVector place(40000, 0, 0);
	EXPECT_EQ(TActorIterator<AQPAttentionPingActor>(Bench.Server)->GetActorLocation(), place);
	const FMapMarker* const marker = AQPMapManager::Get(Bench.Server)->FindMapMarkerAt(place);
	ASSERT_TRUE(marker);
	EXPECT_EQ(marker->Name, TEXT("Ann"));
	EXPECT_EQ(marker->CompassViewDistance, ECompassViewDistance::CVD_Far) << "so that she finds it again";
}

TEST_F(Map, MarkersKeepTheirChosenNameAndIcon)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	GetController(ann)->SetControlRotation(FRotator(-40, 0, 0));
	const AQPCharacterPlayer* const body = FindOnServer(TEXT("Ann"))->GetPawn<AQPCharacterPlayer>();
	UQPInventoryComponentEquipment* const hands = body->GetEquipmentSlot(EEquipmentSlot::ES_ARMS);
	hands->AddStack(FInventoryStack(1, LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_ClayFigure"))));
	ASSERT_TRUE(Bench.StepUntil([&] { return GetBody(ann)->GetEquipmentInSlot(EEquipmentSlot::ES_ARMS) != nullptr; }));
	Bench.Step(8);
	ann.GetScreen().Press(EKeys::K);
	Bench.Step(2);
	ann.GetScreen().Tap(EKeys::LeftMouseButton);
	Bench.Step(2);
	ann.GetScreen().Release(EKeys::K);
	const auto findChoice = [&] { return Cast<USampleChoice>(FindOnScreen(*GetBaseUI(ann), TEXT("Icon"))); };
	ASSERT_TRUE(Bench.StepUntil([&] { return findChoice() != nullptr; }));
	Bench.Step(4);
	ann.Do([&] { ChooseOnScreen(*findChoice(), TEXT("Iron Plate")); });
	Bench.Step(4);
	ann.GetScreen().Type(TEXT("Spring"));
	ann.GetScreen().Tap(EKeys::Enter);
	TArray<FMapMarker> markers;
	EXPECT_TRUE(Bench.StepUntil(
		[&]
		{
			AQPMapManager::Get(Bench.Server)->GetMapMarkers(markers);
			return markers.ContainsByPredicate([](const FMapMarker& marker) { return marker.Name == TEXT("Spring"); });
		}));
	FIconData icon;
	UQPIconLibrary::GetIconDataForIconID(Bench.Server.GetWorld(), markers.Last().IconID, icon);
	EXPECT_EQ(UQPIconLibrary::GetIconNameFromIconData(icon).ToString(), TEXT("Iron Plate"));
	EXPECT_FALSE(GetController(ann)->GetGameUI()->HasActiveInteractWidget());
	const FVector highlight = UQPMapCompassSettings::Get()->mHighlightMarkerMeshScale;
	AQPMapManager::Get(ann)->ForEachComponent<UStaticMeshComponent>(false,
		[&](const UStaticMeshComponent* mesh)
		{
			EXPECT_TRUE(!mesh->IsVisible() || mesh->GetComponentScale().Equals(highlight))
				<< "only highlights are visible after the key is released";
		});

	// The click on the map did not use the figure in her hands. The next click does.
	EXPECT_TRUE(hands->GetStackFromIndex(0).HasItems());
	ann.GetScreen().Tap(EKeys::LeftMouseButton);
	EXPECT_TRUE(Bench.StepUntil([&] { return !hands->GetStackFromIndex(0).HasItems(); }));
}
