#include "Environment/QPWaterVolume.h"
#include "Equipment/QPDowsingStick.h"
#include "EquippedPlayers.h"
#include "Map/QPMapManager.h"

using FindingTools = FEquippedPlayersTest;

TEST_F(FindingTools, DowsingRodPointsToTheNearestWater)
{
	const AQPDowsingStick* const rod = Bench.FindCopy(*Ann, Wear<AQPDowsingStick>(TEXT("Equipment/Desc_DiviningRod")));
	Play(0.1f);
	EXPECT_TRUE(rod->GetWaterLocation().IsZero());
	AQPWaterVolume* nearest = nullptr;
	for (const double distance : {9000., 3000., 6000.})
	{
		AQPWaterVolume* const water = Ann->GetWorld()->SpawnActor<AQPWaterVolume>(FVector(distance, 0, 0), FRotator::ZeroRotator);
		nearest = distance == 3000 ? water : nearest;
	}
	Play(0.1f);
	EXPECT_EQ(rod->GetWaterLocation().X, 3000);
	nearest->Destroy();
	Play(0.1f);
	EXPECT_EQ(rod->GetWaterLocation().X, 6000);
}

TEST_F(FindingTools, MarkerFlagsBecomeMapMarkers)
{
	const AQPMapManager* const map = AQPMapManager::Get(Bench.Server.GetWorld());
	AActor* const flag = Bench.Server->SpawnActor<AActor>(
		LoadSample<AActor>(TEXT("Equipment/BP_MarkerFlag")), FVector(500, 0, 0), FRotator::ZeroRotator);
	EXPECT_FALSE(IsValid(flag));
	TArray<FMapMarker> markers;
	map->GetMapMarkers(markers);
	ASSERT_EQ(markers.Num(), 1);
	EXPECT_EQ(markers[0].Name, FString(TEXT("Flag")));
	EXPECT_EQ(markers[0].Location.X, 500);
}
