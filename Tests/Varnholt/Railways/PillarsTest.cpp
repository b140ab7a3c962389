#include "HologramBench.h"
#include "RailwayBench.h"

TEST(Pillars, HangUnderTracks)
{
	FHologramBench bench;
	AQPBuildableRailroadTrack* const track = FRailwayBench(bench.World).LayOne({0, 0, 2000}, {0, 4000, 2000});
	AQPHologram* const pillar = bench.Hold(TEXT("/Game/Building/Recipe_Pillar.Recipe_Pillar_C"));
	bench.AimAt(*pillar, FVector(150, 1000, 2060), track);
	EXPECT_TRUE(pillar->GetActorLocation().Equals({0, 1000, 1800}, 1)) << pillar->GetActorLocation().ToString();
	EXPECT_TRUE(pillar->GetActorForwardVector().Equals(FVector::RightVector, 0.01)) << "along the track";
	EXPECT_TRUE(bench.CanStand(*pillar));
}
