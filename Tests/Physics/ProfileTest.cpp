#include "Engine/CollisionProfile.h"
#include "SceneFixture.h"

namespace
{
	/** One body of each profile, all in one row. */
	struct FCollisionProfiles : FSceneFixture
	{
		static constexpr const TCHAR* Names[] = {TEXT("BuildingMesh"), TEXT("BlockAllExceptCamera"), TEXT("WireMesh"),
			TEXT("Resource"), TEXT("WaterVolume"), TEXT("ClearanceDetector"), TEXT("Hologram"), TEXT("Pawn"),
			TEXT("CharacterMesh"), TEXT("Vehicle"), TEXT("RailroadVehicle"), TEXT("BlockAllDynamic"), TEXT("OverlapAllDynamic")};
		FBodyInstance Instances[UE_ARRAY_COUNT(Names)];

		FCollisionProfiles()
		{
			for (int32 i = 0; i < int32(UE_ARRAY_COUNT(Names)); ++i)
			{
				Instances[i].SetCollisionProfileName(Names[i]);
				Scene.AddBody(Instances[i],
					MakeShared<const FCollisionGeometry>(TArray<FCollisionPart>{FCollisionPart(FCollisionShape::MakeSphere(10))}),
					FTransform(FVector(100 * i, 0, 0)), i);
			}
		}

		/** Returns the result of a query. "+" marks a blocking body, "~" an overlapping one. */
		FString Find(const FCollisionFilter& filter) const
		{
			TArray<FOverlapResult> overlaps;
			Scene.OverlapMulti(
				overlaps, {FCollisionPart(FCollisionShape::MakeBox(FVector(5000)))}, FTransform::Identity, filter, Params);
			FString found;
			for (const FOverlapResult& overlap : overlaps)
			{
				found += FString(overlap.bBlockingHit ? TEXT("+") : TEXT("~")) + Names[overlap.ItemIndex];
			}
			return found;
		}
		FString FindByChannel(int32 channel) const
		{
			return Find(
				FCollisionFilter(ECollisionChannel(channel), FCollisionResponseParams::DefaultResponseParam.CollisionResponse));
		}
		FString FindByProfile(const TCHAR* name) const
		{
			const FCollisionResponseTemplate* const profile = UCollisionProfile::Get()->FindProfile(name);
			return Find(FCollisionFilter(profile->ObjectType, profile->ResponseToChannels));
		}
	};
}

TEST_F(FCollisionProfiles, DecideWhatEachTraceChannelHits)
{
	// The build gun's trace ignores characters, water, nodes and previews, and hits wires.
	EXPECT_EQ(FindByChannel(18),
		TEXT("+BuildingMesh+BlockAllExceptCamera+WireMesh+Vehicle+RailroadVehicle+BlockAllDynamic~OverlapAllDynamic"));
	// A shot hits the mesh of a character, not its capsule.
	EXPECT_EQ(FindByChannel(19),
		TEXT("+BuildingMesh+BlockAllExceptCamera+CharacterMesh+Vehicle+RailroadVehicle+BlockAllDynamic~OverlapAllDynamic"));
	// The use key reaches things behind a resource node.
	EXPECT_EQ(FindByChannel(26),
		TEXT("+BuildingMesh+BlockAllExceptCamera~Resource+Pawn+Vehicle+RailroadVehicle+BlockAllDynamic~OverlapAllDynamic"));
	// The camera's probe sees the ground through water.
	EXPECT_EQ(FindByChannel(4), TEXT("+BuildingMesh~WaterVolume+Pawn+Vehicle+RailroadVehicle+BlockAllDynamic~OverlapAllDynamic"));
	// Bodies that a new building must not overlap. None of them blocks, so the query finds all.
	EXPECT_EQ(FindByProfile(TEXT("Clearance")),
		TEXT("~BuildingMesh~BlockAllExceptCamera~Resource~Pawn~Vehicle~RailroadVehicle~BlockAllDynamic~OverlapAllDynamic"));
	EXPECT_EQ(FindByProfile(TEXT("WireMesh")).Contains(TEXT("~WireMesh")), true);
	EXPECT_EQ(FindByProfile(TEXT("Resource")).Contains(TEXT("~Resource")), true);
	// Trains have their own object type, by which they are found.
	FCollisionResponseContainer onlyTrains(ECR_Ignore);
	onlyTrains.SetResponse(ECollisionChannel(24), ECR_Block);
	EXPECT_EQ(Find(FCollisionFilter(ECollisionChannel(24), onlyTrains)), TEXT("+RailroadVehicle"));

	Solid.SetCollisionProfileName(TEXT("BuildingMesh"));
	Solid.SetCollisionProfileName(TEXT("NoSuchProfile"));
	EXPECT_EQ(Solid.GetCollisionProfileName(), TEXT("BuildingMesh"));
	Solid.SetCollisionProfileName(TEXT("OverlapAllDynamic"));
	const uint32 dynamic = FCollisionObjectQueryParams(FCollisionObjectQueryParams::AllDynamicObjects).GetQueryBitfield();
	EXPECT_EQ(dynamic & 3u, 2u);
}
