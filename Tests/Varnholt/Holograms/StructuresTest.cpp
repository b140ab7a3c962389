#include "Blueprints/QPBlueprintProxy.h"
#include "Blueprints/QPBuildableBlueprintDesigner.h"
#include "Buildables/QPLightweightBuildableSubsystem.h"
#include "Components/SplineComponent.h"
#include "Components/StaticMeshComponent.h"
#include "ContentBench.h"
#include "Decor/QPBuildableFloodlight.h"
#include "Decor/QPBuildableJumppad.h"
#include "Decor/QPBuildableLadder.h"
#include "Holograms/QPBuildableHologram.h"
#include "Holograms/QPConstructDisqualifiers.h"
#include "Holograms/QPFactoryBuildingHologram.h"
#include "InstancedSplineMeshComponent.h"
#include "Interface/QPOutlineColor.h"
#include "Power/QPBuildableWire.h"
#include "Progression/QPTutorialIntroManager.h"
#include "SampleContent.h"
#include "StructuresBench.h"

TEST(Structures, SnapToOtherStructures)
{
	const FVector up = FVector::UpVector;
	const FVector front = FVector::ForwardVector;
	const FVector right = FVector::RightVector;
	const struct
	{
		const TCHAR* Other;
		const TCHAR* Building;
		/** Place and normal of the hit, relative to the other building, and the angle by which the player has turned the preview. */
		FVector Aim;
		FVector Normal;
		int32 Scroll;
		FVector Place;
		/** Expected direction of the forward axis. */
		FVector Heading;
	} cases[] = {
		// Floors: beside the other one at mid height, above it near the edge of a side, and above and below it in the middle
		{TEXT("HallFloor"), TEXT("HallFloor"), {400, 10, 0}, front, 0, {800, 0, 0}, front},
		{TEXT("HallFloor"), TEXT("HallFloor"), {400, 10, 30}, front, 0, {0, 0, 100}, front},
		{TEXT("HallFloor"), TEXT("HallFloor"), {400, 10, -30}, front, 0, {0, 0, -100}, front},
		{TEXT("HallFloor"), TEXT("HallFloor"), {150, 0, 50}, up, 0, {0, 0, 100}, front},
		{TEXT("HallFloor"), TEXT("HallFloor"), {150, 0, -50}, -up, 0, {0, 0, -100}, front},
		{TEXT("HallFloor"), TEXT("HallFloor"), {250, 0, 50}, up, 90, {800, 0, 0}, right},
		{TEXT("HallFloor"), TEXT("ThickFloor"), {400, 10, 5}, front, 0, {800, 0, -150}, front},
		{TEXT("HallFloor"), TEXT("ThickFloor"), {400, 10, -5}, front, 0, {800, 0, 150}, front},
		{TEXT("HallFloor"), TEXT("ThickFloor"), {150, 0, -50}, -up, 0, {0, 0, -250}, front},
		{TEXT("HallFloor"), TEXT("HalfFloor"), {400, 180, 0}, front, 0, {800, 200, 0}, front},
		{TEXT("HallFloor"), TEXT("HalfFloor"), {180, 400, 0}, right, 0, {0, 600, 0}, front},
		{TEXT("HallFloor"), TEXT("HalfFloor"), {180, 400, 0}, right, 90, {200, 800, 0}, right},
		{TEXT("HallFloor"), TEXT("HalfFloor"), {180, -400, 40}, -right, 0, {0, -200, 100}, front},
		{TEXT("HallFloor"), TEXT("HalfFloor"), {180, -400, 40}, -right, 90, {200, 0, 100}, right},
		{TEXT("HallFloor"), TEXT("HalfFloor"), {400, 180, 40}, front, 90, {200, 0, 100}, right},
		{TEXT("HallWall"), TEXT("HallFloor"), {0, 100, 400}, up, 0, {0, 0, 350}, front},
		{TEXT("HallWall"), TEXT("HallFloor"), {10, 100, 300}, front, 0, {400, 0, 350}, front},
		{TEXT("HallWall"), TEXT("HallFloor"), {10, 100, 200}, front, 0, {400, 0, -50}, front},
		{TEXT("HallWall"), TEXT("HallFloor"), {-10, 100, 100}, -front, 0, {-400, 0, -50}, front},
		{TEXT("HallWall"), TEXT("HalfFloor"), {10, 180, 300}, front, 0, {400, 200, 350}, front},
		{TEXT("HallWall"), TEXT("Ramp"), {-10, 0, 300}, -front, 0, {-400, 0, 500}, front},
		{TEXT("LeaningWall"), TEXT("HallFloor"), {350, 0, 350}, front, 0, {800, 0, 350}, front},
		{TEXT("LeaningWall"), TEXT("HallFloor"), {-10, 0, 10}, -front, 0, {-400, 0, -50}, front},
		{TEXT("Stair"), TEXT("HallFloor"), {0, 300, 200}, up, 0, {0, 800, 100}, front},
		{TEXT("Stair"), TEXT("HallFloor"), {390, 0, 195}, up, 0, {800, 0, 150}, front},
		{TEXT("Stair"), TEXT("ThickFloor"), {390, 0, 195}, up, 0, {800, 0, 0}, front},
		{TEXT("Stair"), TEXT("Ramp"), {390, 0, 195}, up, 180, {800, 0, 300}, -front},
		{TEXT("Corner"), TEXT("HallFloor"), {200, 0, 390}, front, 0, {600, 0, 350}, front},
		{TEXT("Corner"), TEXT("HallFloor"), {0, 200, 390}, right, 0, {0, 600, 350}, front},
		{TEXT("Corner"), TEXT("HalfFloor"), {200, 130, 390}, front, 90, {400, 200, 350}, right},
		{TEXT("InnerCorner"), TEXT("HallFloor"), {0, -200, 390}, -right, 0, {0, -600, 350}, front},
		{TEXT("Walkway"), TEXT("HallFloor"), {90, 0, 0}, up, 0, {500, 0, -50}, front},
		{TEXT("Walkway"), TEXT("HallFloor"), {-90, 0, 0}, up, 0, {-500, 0, -50}, front},
		{TEXT("Walkway"), TEXT("HallFloor"), {25, 90, 0}, up, 0, {100, 500, -50}, front},
		{TEXT("Walkway"), TEXT("Ramp"), {90, 0, 0}, up, 180, {500, 0, 100}, -front},
		{TEXT("RisingWalkway"), TEXT("HallFloor"), {90, 0, 95}, up, 0, {500, 0, 50}, front},
		{TEXT("RisingWalkway"), TEXT("HallFloor"), {-90, 0, 5}, up, 0, {-500, 0, -50}, front},
		{TEXT("Pillar"), TEXT("HallFloor"), {100, 0, 150}, front, 0, {0, 0, 250}, -front},
		{TEXT("Pillar"), TEXT("HallFloor"), {100, 0, -150}, front, 0, {0, 0, -250}, front},
		// The right side of a half floor is closed, so its neighbors go to the nearest other side.
		{TEXT("HalfFloor"), TEXT("HallFloor"), {150, 200, 0}, right, 0, {800, 200, 0}, front},
		{TEXT("HalfFloor"), TEXT("HallFloor"), {-150, 200, 0}, right, 0, {-800, 200, 0}, front},
		{TEXT("HalfFloor"), TEXT("HallFloor"), {150, -200, 0}, -right, 0, {0, -600, 0}, front},
		{TEXT("HalfFloor"), TEXT("HalfFloor"), {0, -130, 50}, up, 0, {0, -400, 0}, front},
		// Ramps slope down along their forward axis: away from the floor, or towards it
		{TEXT("HallFloor"), TEXT("Ramp"), {400, 10, 5}, front, 0, {800, 0, -50}, front},
		{TEXT("HallFloor"), TEXT("Ramp"), {400, 10, 5}, front, 180, {800, 0, 150}, -front},
		{TEXT("HallFloor"), TEXT("Ramp"), {400, 10, 5}, front, 90, {800, 0, -50}, right},
		{TEXT("Ramp"), TEXT("Ramp"), {400, 0, -20}, front, 0, {800, 0, -200}, front},
		{TEXT("Ramp"), TEXT("HallFloor"), {380, 0, -90}, up, 0, {800, 0, -150}, front},
		{TEXT("Ramp"), TEXT("HallFloor"), {-380, 0, 90}, up, 0, {-800, 0, 50}, front},
		{TEXT("Ramp"), TEXT("HallFloor"), {-400, 0, -10}, -front, 0, {-800, 0, -50}, front},
		{TEXT("Ramp"), TEXT("HallFloor"), {0, 390, 5}, up, 0, {0, 800, 50}, front},
		{TEXT("Ramp"), TEXT("Ramp"), {-380, 0, 90}, up, 0, {-800, 0, 200}, front},
		{TEXT("Ramp"), TEXT("Ramp"), {380, 0, -90}, up, 180, {800, 0, 0}, -front},
		{TEXT("HallFloor"), TEXT("DoubleRamp"), {400, 0, 0}, front, 0, {800, 0, 150}, front},
		// Walls stand on edges, hang below them, and continue other walls beside and above them
		{TEXT("HallFloor"), TEXT("HallWall"), {300, 10, 50}, up, 0, {400, 0, 50}, front},
		{TEXT("ThickFloor"), TEXT("HallWall"), {300, 10, 200}, up, 0, {400, 0, 200}, front},
		{TEXT("ThickFloor"), TEXT("HallWall"), {400, 10, -100}, front, 0, {400, 0, -200}, front},
		{TEXT("HallFloor"), TEXT("HallWall"), {-300, 10, 50}, up, 0, {-400, 0, 50}, -front},
		{TEXT("HallFloor"), TEXT("HallWall"), {10, -300, 50}, up, 180, {0, -400, 50}, right},
		{TEXT("HallFloor"), TEXT("HallWall"), {400, 10, -20}, front, 0, {400, 0, -350}, front},
		{TEXT("HallFloor"), TEXT("LeaningWall"), {400, 10, -20}, front, 0, {0, 0, -350}, front},
		{TEXT("HallFloor"), TEXT("NarrowWall"), {10, 300, 50}, up, 0, {0, 400, 50}, right},
		{TEXT("HallFloor"), TEXT("NarrowWall"), {300, 130, 50}, up, 0, {400, 200, 50}, front},
		{TEXT("HalfFloor"), TEXT("HallWall"), {0, -190, 50}, up, 0, {0, -200, 50}, -right},
		{TEXT("HalfFloor"), TEXT("HallWall"), {390, 130, 50}, up, 0, {400, 200, 50}, front},
		{TEXT("HallWall"), TEXT("HallWall"), {10, 300, 200}, front, 0, {0, 800, 0}, front},
		{TEXT("HallWall"), TEXT("GlassWall"), {10, 50, 300}, front, 0, {0, 0, 400}, front},
		{TEXT("HallWall"), TEXT("HallWall"), {10, -300, 200}, front, 0, {0, -800, 0}, front},
		{TEXT("HallWall"), TEXT("NarrowWall"), {10, 350, 200}, front, 0, {0, 600, 0}, front},
		{TEXT("HallWall"), TEXT("HallWall"), {10, 50, 300}, front, 180, {0, 0, 400}, -front},
		{TEXT("HallWall"), TEXT("HallWall"), {10, 50, 100}, front, 0, {0, 0, -400}, front},
		{TEXT("HallWall"), TEXT("NarrowWall"), {10, 130, 300}, front, 0, {0, 100, 400}, front},
		{TEXT("HallWall"), TEXT("NarrowWall"), {10, 130, 100}, front, 0, {0, 100, -400}, front},
		{TEXT("LeaningWall"), TEXT("LeaningWall"), {350, 0, 350}, front, 0, {400, 0, 400}, front},
		{TEXT("LeaningWall"), TEXT("LeaningWall"), {50, 0, 50}, front, 0, {-400, 0, -400}, front},
		{TEXT("HallWall"), TEXT("Corner"), {10, 0, 100}, front, 0, {200, 0, 0}, -front},
		{TEXT("HallWall"), TEXT("Corner"), {10, 0, 300}, front, 0, {200, 0, 400}, -front},
		{TEXT("HallWall"), TEXT("Corner"), {-10, 0, 100}, -front, 0, {-200, 0, 0}, front},
		{TEXT("HallFloor"), TEXT("Corner"), {400, 0, 0}, front, 0, {600, 0, -50}, front},
		{TEXT("LeaningWall"), TEXT("Corner"), {350, 0, 350}, front, 0, {600, 0, 400}, front},
		{TEXT("LeaningWall"), TEXT("Corner"), {100, -100, 100}, front, 0, {200, -600, 0}, -right},
		{TEXT("LeaningWall"), TEXT("Corner"), {100, 100, 100}, front, 0, {200, 600, 0}, front},
		{TEXT("LeaningWall"), TEXT("Corner"), {240, 100, 240}, front, 0, {200, 600, 0}, front},
		{TEXT("LeaningWall"), TEXT("Corner"), {90, 100, 100}, -front, 0, {200, 600, 0}, right},
		{TEXT("LeaningWall"), TEXT("Corner"), {90, -100, 100}, -front, 0, {200, -600, 0}, -front},
		{TEXT("HallFloor"), TEXT("Corner"), {0, -400, 0}, -right, 90, {0, -600, -50}, right},
		{TEXT("HalfFloor"), TEXT("Corner"), {0, -200, 0}, -right, 0, {0, -400, -50}, front},
		{TEXT("HallFloor"), TEXT("Corner"), {100, 0, 50}, up, 0, {0, 0, 50}, front},
		{TEXT("HallFloor"), TEXT("Corner"), {100, 0, -50}, -up, 0, {0, 0, -450}, front},
		{TEXT("Corner"), TEXT("Corner"), {200, 0, 100}, front, 0, {400, 0, 0}, right},
		{TEXT("Corner"), TEXT("Corner"), {0, 200, 100}, right, 0, {0, 400, 0}, front},
		{TEXT("Corner"), TEXT("HallWall"), {200, 100, 100}, front, 0, {600, 200, 0}, right},
		{TEXT("Corner"), TEXT("HallWall"), {200, -100, 100}, front, 0, {600, -200, 0}, right},
		{TEXT("Corner"), TEXT("LeaningWall"), {200, 100, 100}, front, 0, {600, -200, 0}, right},
		{TEXT("Corner"), TEXT("HallWall"), {100, 200, 100}, right, 0, {200, 600, 0}, front},
		{TEXT("Corner"), TEXT("HallWall"), {100, 200, 100}, right, 180, {200, 600, 0}, -front},
		{TEXT("InnerCorner"), TEXT("LeaningWall"), {200, 100, 100}, front, 0, {600, 200, 0}, right},
		{TEXT("Ramp"), TEXT("HallWall"), {380, 0, -90}, up, 0, {400, 0, -100}, front},
		{TEXT("Ramp"), TEXT("HallWall"), {-380, 0, 90}, up, 0, {-400, 0, 100}, front},
		{TEXT("Ramp"), TEXT("HallWall"), {-380, 0, 90}, up, 180, {-400, 0, 100}, -front},
		{TEXT("Ramp"), TEXT("LeaningWall"), {380, 0, -90}, up, 0, {400, 0, -100}, front},
		{TEXT("Ramp"), TEXT("LeaningWall"), {0, -400, 0}, -right, 0, {400, -800, -100}, -front},
		{TEXT("Ramp"), TEXT("HallWall"), {0, 400, 0}, right, 0, {0, 400, -100}, right},
		{TEXT("Ramp"), TEXT("HallWall"), {0, -400, 0}, -right, 0, {0, -400, -100}, right},
		{TEXT("Ramp"), TEXT("Corner"), {380, 0, -90}, up, 0, {600, 0, -100}, front},
		{TEXT("Ramp"), TEXT("Corner"), {0, 400, 0}, right, 0, {0, 600, -100}, front},
		{TEXT("Ramp"), TEXT("Corner"), {-380, 0, 90}, up, 90, {-600, 0, 100}, right},
		{TEXT("Ramp"), TEXT("Corner"), {0, -400, 0}, -right, 0, {0, -600, -100}, front},
		{TEXT("Ramp"), TEXT("Corner"), {-400, 0, -50}, -front, 0, {-600, 0, -100}, front},
		{TEXT("HallWall"), TEXT("WallHatch"), {10, 130, 270}, front, 0, {0, 100, 300}, front},
		{TEXT("HallWall"), TEXT("WallHatch"), {-10, -130, 390}, -front, 0, {0, -100, 400}, -front},
		{TEXT("LeaningWall"), TEXT("WallHatch"), {200, 130, 200}, front, 0, {212.1, 100, 212.1}, {0.707, 0, -0.707}},
		{TEXT("HallFloor"), TEXT("Railing"), {130, 270, 50}, up, 15, {100, 300, 50}, {0.966, 0.259, 0}},
		{TEXT("Ramp"), TEXT("Railing"), {130, 270, -32}, up, 0, {100, 300, -25}, front},
		{TEXT("RampBelow"), TEXT("Railing"), {130, 270, 100}, up, 0, {100, 300, 100}, front},
		// Stairs, walkways, ladders and holes
		{TEXT("HallFloor"), TEXT("Stair"), {-300, 200, 50}, up, 90, {0, 0, 250}, right},
		{TEXT("ThickFloor"), TEXT("Stair"), {-300, 200, 200}, up, 0, {0, 0, 400}, front},
		{TEXT("HallFloor"), TEXT("Walkway"), {350, 100, 50}, up, 0, {500, 100, 50}, front},
		{TEXT("HallFloor"), TEXT("WideWalkway"), {350, 0, 50}, up, 0, {600, 0, 50}, front},
		{TEXT("HallFloor"), TEXT("Walkway"), {-350, 100, 50}, up, 0, {-500, 100, 50}, front},
		{TEXT("HalfFloor"), TEXT("Walkway"), {0, -190, 50}, up, 0, {0, -300, 50}, front},
		{TEXT("HallFloor"), TEXT("Walkway"), {0, 350, 50}, up, 0, {0, 500, 50}, front},
		{TEXT("HallFloor"), TEXT("Walkway"), {0, -400, -30}, -right, 90, {0, -500, -50}, right},
		{TEXT("HallWall"), TEXT("Walkway"), {10, 0, 50}, front, 0, {100, 0, 0}, front},
		{TEXT("HallWall"), TEXT("Walkway"), {10, 130, 50}, front, 0, {100, 100, 0}, front},
		{TEXT("HallWall"), TEXT("Walkway"), {-10, 0, 300}, -front, 0, {-100, 0, 400}, front},
		{TEXT("LeaningWall"), TEXT("Walkway"), {350, 0, 350}, front, 0, {500, 0, 400}, front},
		{TEXT("LeaningWall"), TEXT("Walkway"), {50, 0, 50}, -front, 0, {-100, 0, 0}, front},
		{TEXT("HallFloor"), TEXT("RisingWalkway"), {350, 0, 50}, up, 180, {500, 0, -50}, -front},
		{TEXT("HallFloor"), TEXT("RisingWalkway"), {0, 350, 50}, up, 0, {0, 500, -50}, front},
		{TEXT("Walkway"), TEXT("Walkway"), {90, 10, 0}, up, 0, {200, 0, 0}, front},
		{TEXT("Walkway"), TEXT("Walkway"), {10, 90, 0}, up, 0, {0, 200, 0}, right},
		{TEXT("Walkway"), TEXT("Walkway"), {-90, 10, 0}, up, 0, {-200, 0, 0}, -front},
		{TEXT("WideWalkway"), TEXT("Walkway"), {190, 10, 0}, up, 0, {300, 0, 0}, front},
		{TEXT("RisingWalkway"), TEXT("RisingWalkway"), {90, 10, 95}, up, 0, {200, 0, 100}, front},
		{TEXT("Ramp"), TEXT("Walkway"), {380, 0, -90}, up, 0, {500, 0, -100}, front},
		{TEXT("Ramp"), TEXT("Walkway"), {-380, 0, 90}, up, 0, {-500, 0, 100}, front},
		{TEXT("HallWall"), TEXT("Ladder"), {10, 130, 110}, front, 0, {50, 100, 100}, front},
		{TEXT("HallWall"), TEXT("Ladder"), {-10, 130, 110}, -front, 0, {-50, 100, 100}, -front},
		{TEXT("HallFloor"), TEXT("Ladder"), {130, 0, -50}, -up, 90, {100, 0, -150}, right},
		{TEXT("HallFloor"), TEXT("Ladder"), {400, 0, 0}, front, 0, {410, 0, -100}, front},
		{TEXT("HallFloor"), TEXT("LiftHole"), {130, 170, 50}, up, 0, {100, 200, 0}, front},
		{TEXT("HallWall"), TEXT("SpringPad"), {10, 130, 170}, front, 90, {0, 100, 250}, -right},
		{TEXT("HallFloor"), TEXT("SpringPad"), {130, 170, -50}, -up, 0, {100, 200, -50}, front},
		{TEXT("HallFloor"), TEXT("SpringPad"), {130, 170, -50}, -up, 90, {100, 200, -50}, -right},
		{TEXT("HallFloor"), TEXT("SpringPad"), {400, 130, 0}, front, 0, {400, 100, 0}, up},
		{TEXT("HallFloor"), TEXT("Recipes/BuildCeilingLamp"), {130, 170, -50}, -up, 0, {100, 200, -50}, front},
		{TEXT("Walkway"), TEXT("Recipes/BuildFloodlight"), {30, 10, 0}, up, 0, {0, 0, 0}, front},
		{TEXT("Recipes/BuildSmallContainer"), TEXT("Recipes/BuildSmallContainer"), {150, 0, 400}, up, 180, {0, 0, 400}, -front},
		{TEXT("Conveyors/BuildSplitter"), TEXT("Conveyors/BuildSplitter"), {90, 0, 30}, front, 0, {0, 0, 200}, front},
		{TEXT("Conveyors/BuildSplitter"), TEXT("Conveyors/BuildSplitter"), {90, 0, -30}, front, 0, {0, 0, -200}, front},
		// Pillars and beams
		{TEXT("Walkway"), TEXT("Pillar"), {30, 10, 0}, up, 0, {0, 0, 200}, front},
		{TEXT("HallFloor"), TEXT("Pillar"), {130, 0, 50}, up, 0, {100, 0, 250}, front},
		{TEXT("HallFloor"), TEXT("Pillar"), {130, 0, 50}, up, 90, {100, 0, 250}, right},
		{TEXT("HallWall"), TEXT("Pillar"), {10, 130, 170}, front, 90, {200, 100, 200}, -right},
		{TEXT("HallFloor"), TEXT("Pillar"), {400, 0, 0}, front, 0, {600, 0, 0}, up},
		{TEXT("HallFloor"), TEXT("Pillar"), {400, 0, 0}, front, 90, {600, 0, 0}, -right},
		{TEXT("Pillar"), TEXT("Pillar"), {100, 0, 150}, front, 0, {0, 0, 400}, front},
		{TEXT("HallFloor"), TEXT("Beam"), {130, 0, 50}, up, 0, {100, 0, 50}, up},
		{TEXT("HallFloor"), TEXT("Beam"), {130, 0, -50}, -up, 0, {100, 0, -50}, -up},
		{TEXT("HallFloor"), TEXT("Beam"), {0, -400, 0}, -right, 0, {0, -400, 0}, -right},
		{TEXT("HallWall"), TEXT("Beam"), {10, 130, 200}, front, 0, {0, 100, 200}, front},
		{TEXT("HallWall"), TEXT("Beam"), {-10, 130, 200}, -front, 0, {0, 100, 200}, -front},
		{TEXT("Pillar"), TEXT("Beam"), {100, 0, 130}, front, 0, {100, 0, 100}, front},
		{TEXT("Pillar"), TEXT("Beam"), {-100, 0, 130}, -front, 0, {-100, 0, 100}, -front},
		{TEXT("Beam"), TEXT("Beam"), {149, 20, 0}, right, 90, {100, 0, 0}, right},
		{TEXT("Pillar"), TEXT("Beam"), {40, 0, 200}, up, 0, {0, 0, 200}, front},
		// Signs face along their right axis: on a wall, on their own post above or below a floor, and on other signs
		{TEXT("HallWall"), TEXT("Signs/BuildLabel"), {10, 130, 270}, front, 0, {16, 100, 300}, -right},
		{TEXT("HallFloor"), TEXT("Signs/BuildSmallSign"), {400, 130, 0}, front, 0, {400, 100, 0}, -right},
		{TEXT("HallFloor"), TEXT("Signs/BuildLabel"), {400, 130, 0}, front, 0, {400, 100, 0}, -right},
		{TEXT("Pillar"), TEXT("Signs/BuildLabel"), {100, 0, 130}, front, 0, {100, 0, 100}, -right},
		{TEXT("Beam"), TEXT("Signs/BuildLabel"), {130, 20, 0}, right, 0, {100, 20, 0}, front},
		{TEXT("HallFloor"), TEXT("Signs/BuildSmallSign"), {130, 0, 50}, up, 0, {100, 15, 175}, front},
		{TEXT("HallFloor"), TEXT("Signs/BuildSmallSign"), {130, 0, -50}, -up, 0, {100, -15, -325}, -front},
		{TEXT("Signs/BuildSmallSign"), TEXT("Signs/BuildLabel"), {140, 5, 30}, right, 0, {225, 0, 25}, front},
		{TEXT("Signs/BuildSmallSign"), TEXT("Signs/BuildSmallSign"), {40, 5, -70}, right, 0, {50, 0, -150}, front},
		// Posts have one place for large signs, and a lower one only for small signs
		{TEXT("Signs/BuildSignPost"), TEXT("Signs/BuildSmallSign"), {0, 8, 40}, right, 0, {0, 15, 125}, front},
		{TEXT("Signs/BuildSignPost"), TEXT("Signs/BuildLabel"), {0, 8, 40}, right, 0, {0, 15, 40}, front},
	};
	FHologramBench bench;
	for (const double yaw : {0., 20.})
	{
		FTransform place(FRotator(0, yaw, 0), FVector(yaw * 1000, 0, 0));
		for (const auto& test : cases)
		{
			place.AddToTranslation(FVector(0, 10000, 0));
			AQPBuildable* const other = bench.Build(*GetRecipe(test.Other), place);
			AQPHologram* const hologram = bench.Hold(*GetRecipe(test.Building));
			ASSERT_TRUE(other && hologram) << testing::PrintToString(FString(test.Building));
			hologram->SetScrollRotateValue(test.Scroll);
			const auto aimAtGround = [&]
			{
				bench.AimAt(*hologram, place.TransformPosition(FVector(0, 5000, 0)));
				return FString::Printf(TEXT("%s %s %d"), *hologram->GetActorTransform().ToString(),
					*FString(FLinesBench::GetReasons(*hologram).c_str()), hologram->GetRotationStep());
			};
			const FString onGround = aimAtGround();
			const FHitResult hit = LookAt(other, place.TransformPosition(test.Aim), place.TransformVector(test.Normal));
			// The first frame only finds the building below the aim.
			bench.Aim(*hologram, hit);
			bench.Aim(*hologram, hit);
			const FVector location = place.InverseTransformPosition(hologram->GetActorLocation());
			const FVector heading = place.InverseTransformVector(hologram->GetActorForwardVector());
			const FString what = FString::Printf(TEXT("%s at %s that is turned by %d, aimed at %s: %s, heading %s"),
				test.Building, test.Other, int32(yaw), *test.Aim.ToString(), *location.ToString(), *heading.ToString());
			EXPECT_TRUE(location.Equals(test.Place, 0.1)) << testing::PrintToString(what);
			EXPECT_FALSE(hologram->IsHidden()) << testing::PrintToString(what);
			// Railings do not turn with the other building. They keep the direction that the player has chosen.
			const bool isFree = yaw != 0 && FString(test.Building) == TEXT("Railing");
			EXPECT_TRUE(isFree || heading.Equals(test.Heading, 0.01)) << testing::PrintToString(what);
			TArray<TSubclassOf<UQPConstructDisqualifier>> reasons;
			hologram->GetConstructDisqualifiers(reasons);
			for (const TSubclassOf<UQPConstructDisqualifier>& reason : reasons)
			{
				EXPECT_TRUE(reason == UQPCDUnaffordable::StaticClass() || UQPConstructDisqualifier::GetIsSoftDisqualifier(reason))
					<< testing::PrintToString(reason->GetName()) << " " << testing::PrintToString(what);
			}
			const AQPHologram* const servers = bench.Read(bench.Write(*hologram), hologram->GetRecipe());
			ASSERT_TRUE(servers) << testing::PrintToString(what);
			EXPECT_TRUE(bench.CanStand(*servers)) << "not on the server: " << testing::PrintToString(what);
			EXPECT_TRUE(servers->GetActorTransform().Equals(hologram->GetActorTransform(), 0.01)) << testing::PrintToString(what);
			EXPECT_EQ(aimAtGround(), onGround) << "it has left the other building: " << testing::PrintToString(what);
			hologram->Destroy();
		}
	}
}

TEST(Structures, ShowByTheirColorWhetherTheyCanStand)
{
	FLinesBench bench;
	bench.Place(*GetRecipe(TEXT("Recipes/BuildSmallSmelter")), FTransform::Identity);
	bench.Place(*GetRecipe(TEXT("Stair")), FTransform(FVector(0, 3000, 200)));
	const TPair<FVector, EOutlineColor> cases[] = {{{0, 9000, 0}, EOutlineColor::OC_HOLOGRAM},
		{{0, 3000, 0}, EOutlineColor::OC_SOFTCLEARANCE}, {{100, 0, 0}, EOutlineColor::OC_INVALIDHOLOGRAM},
		{{0, 9000, 0}, EOutlineColor::OC_HOLOGRAM}};
	for (const TCHAR* const building : {TEXT("Recipes/BuildSmallSmelter"), TEXT("HallFloor")})
	{
		AQPHologram* const preview = bench.Hold(*GetRecipe(building));
		if (AQPFactoryBuildingHologram* const row = Cast<AQPFactoryBuildingHologram>(preview))
		{
			row->SetZoopAmount(FIntVector(1, 0, 0));
		}
		for (const auto& [place, color] : cases)
		{
			bench.AimAt(*preview, place);
			int32 numMeshes = 0;
			for (UStaticMeshComponent* const mesh : TInlineComponentArray<UStaticMeshComponent*>(preview))
			{
				if (mesh->ComponentHasTag(AQPHologram::HOLOGRAM_MESH_TAG))
				{
					EXPECT_EQ(mesh->CustomDepthStencilValue, int32(color))
						<< FString(building) << place << bench.GetReasons(*preview);
					++numMeshes;
				}
			}
			EXPECT_GT(numMeshes, 0);
		}
		preview->Destroy();
	}
}

/** Players can select only the build modes that the preview lists. */
TEST(Structures, OfferAllTheirBuildModes)
{
	const TPair<const TCHAR*, int32> cases[] = {{TEXT("HallFloor"), 3}, {TEXT("HallWall"), 2}, {TEXT("Walkway"), 2},
		{TEXT("Beam"), 3}, {TEXT("Pillar"), 2}, {TEXT("Conveyors/BuildSlowBelt"), 2}, {TEXT("Conveyors/BuildLift"), 2},
		{TEXT("Conveyors/BuildBeltStand"), 2}, {TEXT("Pipes/BuildPipe"), 4}, {TEXT("Blueprints/PlaceBlueprint"), 2}};
	FHologramBench bench;
	for (const auto& [building, numModes] : cases)
	{
		TArray<TSubclassOf<UQPHologramBuildModeDescriptor>> modes;
		bench.Hold(*GetRecipe(building))->GetSupportedBuildModes(modes);
		EXPECT_GE(modes.Num(), numModes) << testing::PrintToString(FString(building));
	}
}

/** Players hold a key for this grid. The floors of different halls then fit together. */
TEST(Structures, FloorsUseTheGridOfTheWorldAndAFinerOneOnOthers)
{
	FHologramBench bench;
	bench.Build(*GetRecipe(TEXT("HallFloor")), FTransform(FVector(700, 10850, -150)));
	AQPBuildable* const other = bench.Build(*GetRecipe(TEXT("ThickFloor")), FTransform(FVector(0, 10000, 0)));
	bench.Build(*GetRecipe(TEXT("HallFloor")), FTransform(FVector(700, 9150, -150)));
	const struct
	{
		const TCHAR* Building;
		bool UsesGrid;
		AQPBuildable* Other;
		FVector Aim;
		FVector Place;
		/** Angle by which one step of the mouse wheel turns the preview. */
		int32 Step;
	} cases[] = {
		{TEXT("HallFloor"), false, nullptr, {1234, 500, 30}, {1234, 500, 30}, 10},
		{TEXT("HallFloor"), true, nullptr, {1234, 500, 30}, {1600, 800, 50}, 90},
		{TEXT("ThickFloor"), true, nullptr, {1234, 500, 30}, {1600, 800, 0}, 90},
		{TEXT("HallFloor"), false, other, {130, 10170, 200}, {0, 10000, 250}, 90},
		{TEXT("HallFloor"), true, other, {330, 10170, 200}, {300, 10200, 250}, 5},
		// From the ground beside the nearest of three floors
		{TEXT("HallFloor"), false, nullptr, {700, 10000, -200}, {800, 10000, 150}, 90},
		// From the ground below a floor, and too far from it
		{TEXT("HallFloor"), false, nullptr, {50, 10000, -250}, {800, 10000, 150}, 90},
		{TEXT("HallFloor"), false, nullptr, {-900, 10000, -100}, {-900, 10000, -100}, 10},
	};
	for (const auto& test : cases)
	{
		SCOPED_TRACE(testing::PrintToString(FString(test.Building)) + testing::PrintToString(test.Place));
		AQPHologram* const floor = bench.Hold(*GetRecipe(test.Building));
		floor->SetSnapToGuideLines(test.UsesGrid);
		bench.AimAt(*floor, test.Aim, test.Other);
		EXPECT_TRUE(floor->GetActorLocation().Equals(test.Place, 0.1)) << floor->GetActorLocation();
		floor->Scroll(1);
		bench.AimAt(*floor, test.Aim, test.Other);
		EXPECT_NEAR(floor->GetActorRotation().Yaw, test.Step, 0.1);
		floor->Destroy();
	}
	// With the grid, the upper part of a side leads beside the other floor, and not onto it.
	AQPHologram* const beside = bench.Hold(*GetRecipe(TEXT("HallFloor")));
	beside->SetSnapToGuideLines(true);
	bench.Aim(*beside, LookAt(other, FVector(400, 10010, 180), FVector::ForwardVector));
	EXPECT_TRUE(beside->GetActorLocation().Equals(FVector(800, 10000, 150), 0.1)) << beside->GetActorLocation();
}

TEST(Structures, StandOnTheGroundWithTheirFeet)
{
	const TPair<const TCHAR*, double> cases[] = {{TEXT("HallWall"), 0}, {TEXT("Stair"), 200},
		{TEXT("Conveyors/BuildSplitter"), 100}, {TEXT("Conveyors/BuildLift"), 100}, {TEXT("Signs/BuildSmallSign"), 125}};
	FLinesBench bench;
	for (const auto& [building, height] : cases)
	{
		AQPHologram* const preview = bench.Hold(*GetRecipe(building));
		bench.AimAt(*preview, FVector::ZeroVector);
		EXPECT_EQ(preview->GetActorLocation().Z, height) << testing::PrintToString(FString(building));
		preview->Destroy();
	}
}

TEST(Structures, NudgingFollowsTheDirectionOfTheSnappedBuilding)
{
	FHologramBench bench;
	AQPBuildable* const pillar =
		bench.Build(*GetRecipe(TEXT("Pillar")), FTransform(FRotator(0, 30, 0), FVector(3000, 0, 0), FVector::OneVector));
	AQPBuildable* const floor = bench.Build(*GetRecipe(TEXT("HallFloor")), FTransform::Identity);
	for (const TCHAR* const building : {TEXT("Pillar"), TEXT("Beam"), TEXT("HallWall"), TEXT("HallFloor")})
	{
		SCOPED_TRACE(testing::PrintToString(FString(building)));
		AQPHologram* const hologram = bench.Hold(*GetRecipe(building));
		bench.Aim(*hologram, LookAt(pillar, FVector(3000, 0, 200), FVector::UpVector));
		FHitResult onFloor = LookAt(floor, FVector(100, 0, 50), FVector::UpVector);
		onFloor.TraceStart.X -= 100;
		onFloor.TraceEnd.X += 100;
		bench.Aim(*hologram, onFloor);
		hologram->LockHologramPosition(true);
		for (const FVector& way : {FVector::ForwardVector, FVector::BackwardVector, FVector::RightVector, FVector::LeftVector})
		{
			EXPECT_EQ(hologram->NudgeHologram(way, onFloor), ENudgeFailReason::NFR_Success);
			EXPECT_TRUE(hologram->GetNudgeOffset().Equals(way * 100, 0.1)) << way << hologram->GetNudgeOffset();
			hologram->SetNudgeOffset(FVector::ZeroVector);
		}
		hologram->Destroy();
	}

	// On both sides of a wall, players nudge things to their own right.
	AQPBuildable* const wall = bench.Build(*GetRecipe(TEXT("HallWall")), FTransform(FVector(0, 5000, 0)));
	for (const double side : {1., -1.})
	{
		AQPHologram* const hatch = bench.Hold(*GetRecipe(TEXT("WallHatch")));
		const FHitResult onWall = LookAt(wall, FVector(10 * side, 5100, 200), FVector(side, 0, 0));
		bench.Aim(*hatch, onWall);
		hatch->LockHologramPosition(true);
		for (const double way : {1., -1.})
		{
			EXPECT_EQ(hatch->NudgeHologram(FVector(0, way, 0), onWall), ENudgeFailReason::NFR_Success);
			EXPECT_LT(hatch->GetNudgeOffset().Y * side * way, -1);
			hatch->SetNudgeOffset(FVector::ZeroVector);
			EXPECT_EQ(hatch->NudgeHologram(FVector(way, 0, 0), onWall), ENudgeFailReason::NFR_Success);
			EXPECT_GT(hatch->GetNudgeOffset().Z * way, 1);
			hatch->SetNudgeOffset(FVector::ZeroVector);
		}
		hatch->Destroy();
	}
}

TEST(Structures, WallsAdaptToSlopesAndFloors)
{
	FHologramBench bench;
	AQPBuildable* const ramp = bench.Build(*GetRecipe(TEXT("Ramp")), FTransform::Identity);
	AQPBuildable* const floor = bench.Build(*GetRecipe(TEXT("HallFloor")), FTransform(FVector(0, 5000, 0)));
	bench.ChooseMode(TEXT("Building/Mode_Row"));
	AQPFactoryBuildingHologram* const wall = Cast<AQPFactoryBuildingHologram>(bench.Hold(*GetRecipe(TEXT("HallWall"))));
	const auto aimAtRamp = [&]
	{
		bench.Aim(*wall, LookAt(ramp, FVector(0, 400, 0), FVector::RightVector));
		return testing::PrintToString(wall->GetBuildClass()->GetName());
	};
	EXPECT_EQ(aimAtRamp(), "\"Build_WallUp_C\"");
	wall->Scroll(1);
	EXPECT_EQ(aimAtRamp(), "\"Build_WallDown_C\"") << "the mouse wheel chooses the other wall that fits";
	wall->Scroll(-1);
	aimAtRamp();
	// A row of walls follows the slope.
	EXPECT_FALSE(wall->DoMultiStepPlacement(false));
	wall->SetZoopAmount(FIntVector(0, 1, 1)); // Slopes have no stacks.
	TArray<AActor*> parts;
	wall->Construct(parts, FNetConstructionID());
	const TSubclassOf<AQPBuildable> slope(wall->GetBuildClass());
	const auto walls = AQPLightweightBuildableSubsystem::Get(bench.World)->GetRecords(slope);
	ASSERT_EQ(walls.Num(), 2);
	EXPECT_TRUE((walls[1].Transform.GetLocation() - walls[0].Transform.GetLocation()).Equals(FVector(-800, 0, 200), 0.1));
	wall->OnBuildModeChanged(wall->GetDefaultBuildGunMode());
	bench.Aim(*wall, LookAt(floor, FVector(300, 5000, 50), FVector::UpVector));
	EXPECT_EQ(testing::PrintToString(wall->GetBuildClass()->GetName()), "\"Build_HallWall_C\"");
	// Normal walls continue at both ends of the slope.
	const FVector lower = walls[0].Transform.GetLocation();
	AQPBuildable* const slanted =
		AQPLightweightBuildableSubsystem::Get(bench.World)->FindOrSpawnBuildableForRuntimeData(slope, 0);
	for (const auto& [aim, place] : {TPair<FVector, FVector>({-100, 0, 200}, {-800, 0, 200}), {{300, 0, 200}, {800, 0, 0}}})
	{
		bench.Aim(*wall, LookAt(slanted, lower + aim, FVector::RightVector));
		EXPECT_TRUE(wall->GetActorLocation().Equals(lower + place, 0.1)) << wall->GetActorLocation() - lower;
	}
}

TEST(Structures, ExplainWhatTheyMustSnapTo)
{
	const TPair<const TCHAR*, UClass*> cases[] = {{TEXT("HallWall"), UQPCDMustSnap::StaticClass()},
		{TEXT("Walkway"), UQPCDMustSnap::StaticClass()}, {TEXT("Stair"), UQPCDMustSnap::StaticClass()},
		{TEXT("LiftHole"), UQPCDMustSnap::StaticClass()}, {TEXT("WallHatch"), UQPCDMustSnapWall::StaticClass()},
		{TEXT("Recipes/BuildCeilingLamp"), UQPCDMustSnapToCeiling::StaticClass()}};
	FHologramBench bench;
	for (const auto& [building, reason] : cases)
	{
		AQPHologram* const hologram = bench.Hold(*GetRecipe(building));
		bench.AimAt(*hologram, FVector::ZeroVector);
		EXPECT_TRUE(IsRefusedFor(*hologram, reason)) << testing::PrintToString(FString(building));
		hologram->Destroy();
	}
}

TEST(Structures, SecondStepRotationDoesNotAffectTheNextBuilding)
{
	FHologramBench bench;
	AQPBuildable* const floor = bench.Build(*GetRecipe(TEXT("HallFloor")), FTransform::Identity);
	for (const TCHAR* const building : {TEXT("Beam"), TEXT("SpringPad")})
	{
		SCOPED_TRACE(testing::PrintToString(FString(building)));
		AQPHologram* const hologram = bench.Hold(*GetRecipe(building));
		hologram->SetScrollRotateValue(90);
		bench.Aim(*hologram, LookAt(floor, FVector(100, 0, 50), FVector::UpVector));
		EXPECT_FALSE(hologram->DoMultiStepPlacement(false));
		const FVector place = hologram->GetActorLocation();
		const auto scroll = [&](int32 delta)
		{
			hologram->Scroll(delta);
			bench.Aim(*hologram, LookAt(floor, FVector(300, 0, 50), FVector::UpVector));
			return hologram->GetComponentsBoundingBox(true);
		};
		const FBox before = scroll(0);
		EXPECT_FALSE(scroll(3).Min.Equals(before.Min, 1));
		EXPECT_TRUE(scroll(-3).Min.Equals(before.Min, 1));
		EXPECT_EQ(hologram->GetScrollRotateValue(), 90);
		EXPECT_EQ(hologram->GetActorLocation(), place);
		hologram->Destroy();
	}

	// With the option to build on release, the release of the first click builds nothing yet.
	AQPHologram* const pad = bench.Hold(*GetRecipe(TEXT("SpringPad")));
	AQPBuildable* const wall = bench.Build(*GetRecipe(TEXT("HallWall")), FTransform(FVector(0, 8000, 0)));
	bench.Aim(*pad, LookAt(wall, FVector(10, 8000, 200), FVector::ForwardVector));
	EXPECT_FALSE(pad->DoMultiStepPlacement(false));
	EXPECT_FALSE(pad->DoMultiStepPlacement(true));
	EXPECT_TRUE(pad->DoMultiStepPlacement(false));
	// The path begins at the pad, and changes with its angle.
	const USplineComponent* const path = pad->FindComponentByClass<USplineComponent>();
	const auto getPlace = [path](float distance)
	{ return path->GetLocationAtDistanceAlongSpline(distance, ESplineCoordinateSpace::World); };
	EXPECT_LT(FVector::Dist(getPlace(0), pad->GetActorLocation()), 200);
	const FVector before = getPlace(500);
	pad->Scroll(3);
	EXPECT_FALSE(getPlace(500).Equals(before, 10));
	pad->Scroll(-3);
	EXPECT_TRUE(getPlace(500).Equals(before, 1));
	const UInstancedSplineMeshComponent* const arrows = pad->FindComponentByClass<UInstancedSplineMeshComponent>();
	const int32 numArrows = arrows->GetSplineInstances().Num();
	pad->SetSnapToGuideLines(true);
	pad->Scroll(1);
	EXPECT_LT(FVector::Dist(getPlace(500), before), 20) << "by one degree while the player holds the key";
	EXPECT_EQ(arrows->GetSplineInstances().Num(), numArrows);
	bench.Aim(*pad, FHitResult());
	EXPECT_FALSE(pad->IsHidden()) << "the player may look at the sky";
	TArray<AActor*> parts;
	for (const auto& [steps, direction] :
		{TPair<int32, FVector>(100, pad->GetActorUpVector()), {-100, pad->GetActorRightVector()}})
	{
		pad->Scroll(steps);
		const AQPBuildableJumppad* const builtPad = Cast<AQPBuildableJumppad>(bench.BuildOnServer(*pad, parts));
		ASSERT_TRUE(builtPad);
		EXPECT_TRUE(builtPad->GetLaunchDirection().Equals(direction, 0.01)) << "it tilts no farther" << steps;
		for (const UStaticMeshComponent* const mesh : TInlineComponentArray<UStaticMeshComponent*>(pad))
		{
			const bool isLauncher = mesh->GetName() == TEXT("LauncherMeshComponent");
			const bool isDestination = mesh->GetName() == TEXT("DestinationMeshComponent");
			EXPECT_TRUE(
				!isLauncher || mesh->GetComponentQuat().Equals(builtPad->GetLauncherMeshComponent()->GetComponentQuat(), 0.01));
			EXPECT_TRUE(!isDestination || FVector::Dist2D(mesh->GetComponentLocation(), getPlace(path->GetSplineLength())) < 100)
				<< mesh->GetComponentLocation() << getPlace(path->GetSplineLength());
		}
	}

	AQPHologram* const lamp = bench.Hold(*GetRecipe(TEXT("Recipes/BuildFloodlight")));
	lamp->SetScrollRotateValue(90);
	bench.AimAt(*lamp, FVector(0, 5000, 0));
	EXPECT_FALSE(lamp->DoMultiStepPlacement(false));
	lamp->Scroll(100);
	lamp->Scroll(-1);
	const AQPBuildableFloodlight* const built = Cast<AQPBuildableFloodlight>(lamp->Construct(parts, FNetConstructionID()));
	ASSERT_TRUE(built);
	EXPECT_EQ(built->GetFixtureAngle(), AQPBuildableFloodlight::MostFixtureAngle - 5);
	EXPECT_EQ(lamp->GetScrollRotateValue(), 90);
}

/** The second road has to begin in the direction of the first one. No curve does that if the player aims back along the first road. */
TEST(Structures, RoadsNeverMakeLongDetours)
{
	FHologramBench bench;
	const FVector end(2000, 0, 0);
	AQPHologram* const first = bench.Hold(*GetRecipe(TEXT("Road")));
	bench.AimAt(*first, FVector::ZeroVector);
	EXPECT_FALSE(first->DoMultiStepPlacement(false));
	bench.AimAt(*first, end);
	TArray<AActor*> parts;
	EXPECT_TRUE(first->Construct(parts, FNetConstructionID()));
	AQPHologram* const hologram = bench.Hold(*GetRecipe(TEXT("Road")));
	bench.AimAt(*hologram, end);
	EXPECT_FALSE(hologram->DoMultiStepPlacement(false));
	for (const double aside : {0., 1., 100., 1000.})
	{
		bench.AimAt(*hologram, FVector(1000, aside, 0));
		EXPECT_LT(hologram->FindComponentByClass<USplineComponent>()->GetSplineLength(), 10000) << aside;
	}

	const auto getPlace = [](const AQPHologram& road, float beforeEnd)
	{
		const USplineComponent* const spline = road.FindComponentByClass<USplineComponent>();
		return spline->GetLocationAtDistanceAlongSpline(spline->GetSplineLength() - beforeEnd, ESplineCoordinateSpace::World);
	};
	const auto getStart = [](const AQPHologram& road, float afterStart)
	{
		return road.FindComponentByClass<USplineComponent>()->GetLocationAtDistanceAlongSpline(
			afterStart, ESplineCoordinateSpace::World);
	};
	bench.AimAt(*hologram, FVector(5000, 2000, 0));
	EXPECT_TRUE(getStart(*hologram, 0).Equals(end, 1));
	EXPECT_GT((getStart(*hologram, 50) - end).GetSafeNormal().X, 0.95) << "it continues the first one";
	bench.AimAt(*hologram, end + FVector(300, 0, 0));
	EXPECT_TRUE(getPlace(*hologram, 0).Equals(end + FVector(300, 0, 0), 1)) << "it does not snap to its own start";
	hologram->Destroy();

	// A double click builds nothing, and neither does an aim right beside the start.
	for (const auto& [start, second] : {TPair<FVector, FVector>(end + FVector(300, 0, 0), end + FVector(300, 0, 0)),
			 {FVector(0, -5000, 0), FVector(80, -5000, 0)}})
	{
		AQPHologram* const stump = bench.Hold(*GetRecipe(TEXT("Road")));
		bench.AimAt(*stump, start);
		EXPECT_FALSE(stump->DoMultiStepPlacement(false));
		for (int32 frame = 0; frame < 2; ++frame)
		{
			bench.AimAt(*stump, second);
		}
		EXPECT_FALSE(bench.CanStand(*stump)) << start;
		stump->Destroy();
	}

	// A road from the other side ends at the first one, in its direction.
	AQPHologram* const third = bench.Hold(*GetRecipe(TEXT("Road")));
	bench.AimAt(*third, FVector(6000, 2000, 0));
	EXPECT_FALSE(third->DoMultiStepPlacement(false));
	for (int32 frame = 0; frame < 2; ++frame)
	{
		bench.AimAt(*third, end + FVector(200, 100, 0));
	}
	EXPECT_TRUE(getPlace(*third, 0).Equals(end, 1)) << getPlace(*third, 0);
	const FVector heading = (getPlace(*third, 0) - getPlace(*third, 50)).GetSafeNormal();
	EXPECT_TRUE(heading.Equals(FVector::BackwardVector, 0.1)) << heading;

	// The end of a road follows the slope of the ground, whether it begins at another road or not.
	for (const FVector& start : {end, FVector(2000, 9000, 0)})
	{
		AQPHologram* const road = bench.Hold(*GetRecipe(TEXT("Road")));
		bench.AimAt(*road, start);
		EXPECT_FALSE(road->DoMultiStepPlacement(false));
		const FVector normal = FVector(-1, 0, 2).GetSafeNormal();
		for (int32 frame = 0; frame < 2; ++frame)
		{
			bench.Aim(*road, LookAt(nullptr, start + FVector(3000, 0, 500), normal));
		}
		EXPECT_NEAR((getPlace(*road, 0) - getPlace(*road, 50)).GetSafeNormal() | normal, 0, 0.1) << start;
	}

	// Between the ends of two roads, the nearer one counts.
	AQPHologram* const parallel = bench.Hold(*GetRecipe(TEXT("Road")));
	bench.AimAt(*parallel, FVector(0, 700, 0));
	EXPECT_FALSE(parallel->DoMultiStepPlacement(false));
	bench.AimAt(*parallel, end + FVector(0, 700, 0));
	EXPECT_TRUE(parallel->Construct(parts, FNetConstructionID()));
	AQPHologram* const next = bench.Hold(*GetRecipe(TEXT("Road")));
	for (const auto& [aim, place] : {TPair<double, double>(300, 0), {400, 700}})
	{
		bench.AimAt(*next, end + FVector(0, aim, 0));
		EXPECT_NEAR(next->GetActorLocation().Y, place, 1);
	}
}

TEST(Structures, AreBuiltOnceIfTwoPlayersBuildTheSame)
{
	FHologramBench bench;
	FVector origin = FVector::ZeroVector;
	for (const TCHAR* const building : {TEXT("HallFloor"), TEXT("Ramp"), TEXT("HallWall"), TEXT("LeaningWall"), TEXT("Corner"),
			 TEXT("Railing"), TEXT("Stair"), TEXT("Ladder"), TEXT("Walkway"), TEXT("Beam"), TEXT("Pillar"), TEXT("LiftHole"),
			 TEXT("SpringPad"), TEXT("Road"), TEXT("SlidingDoor"), TEXT("BuildColumn"), TEXT("Railways/BuildStation"),
			 TEXT("Pipes/BuildTubeBooster"), TEXT("Recipes/BuildTruck")})
	{
		SCOPED_TRACE(testing::PrintToString(FString(building)));
		origin.Y += 10000;
		AQPBuildable* const floor = bench.Build(*GetRecipe(TEXT("HallFloor")), FTransform(origin));
		AQPHologram* const first = bench.Hold(*GetRecipe(building));
		for (int32 click = 0; click < 2; ++click)
		{
			bench.Aim(*first, LookAt(floor, origin + FVector(390, click * 300, 50 + click * 100), FVector::UpVector));
			if (first->DoMultiStepPlacement(false))
			{
				break;
			}
		}
		AQPHologram* const second = bench.Hold(*GetRecipe(building));
		second->SetupPendingConstructionHologram(first);
		const auto canStand = [&bench](AQPHologram* hologram)
		{
			hologram->ResetConstructDisqualifiers();
			hologram->ValidatePlacementAndCost(bench.Inventory);
			return bench.CanStand(*hologram);
		};
		EXPECT_TRUE(canStand(second));
		const TArray<uint8> message = bench.Write(*first);
		TArray<AActor*> built;
		first->Construct(built, FNetConstructionID());
		EXPECT_FALSE(canStand(second));
		AQPHologram* const servers = bench.Read(message, first->GetRecipe());
		EXPECT_FALSE(servers && bench.CanStand(*servers)) << "as the server hears of it";
		for (AQPHologram* const hologram : {first, second, servers})
		{
			if (hologram)
			{
				hologram->Destroy();
			}
		}
	}
}

/** Ramps and stairs need little free space, but two equal ones in one place would look like one. */
TEST(Structures, IdenticalRampsAndStairsCannotOverlap)
{
	const struct
	{
		const TCHAR* Other;
		const TCHAR* Building;
		double Turn;
		bool IsEqual;
	} cases[] = {{TEXT("Ramp"), TEXT("Ramp"), 0, true}, {TEXT("Ramp"), TEXT("Ramp"), 180, false},
		{TEXT("Ramp"), TEXT("Roof"), 0, false}, {TEXT("Stair"), TEXT("Stair"), 0, true},
		{TEXT("Stair"), TEXT("Stair"), 90, false}};
	FHologramBench bench;
	FVector place = FVector::ZeroVector;
	for (const auto& test : cases)
	{
		place.Y += 5000;
		bench.Build(*GetRecipe(test.Other), FTransform(place));
		AQPHologram* const preview = bench.Hold(*GetRecipe(test.Building));
		bench.AimAt(*preview, place + FVector(2000, 0, 0));
		preview->SetActorLocationAndRotation(place, FRotator(0, test.Turn, 0));
		preview->ResetConstructDisqualifiers();
		preview->ValidatePlacementAndCost(bench.Inventory);
		EXPECT_EQ(IsRefusedFor(*preview, UQPCDIdenticalOverlappingBuildable::StaticClass()), test.IsEqual)
			<< FString(test.Building) << test.Turn << FLinesBench::GetReasons(*preview);
	}
}

TEST(DeliveryTower, IsNotBuiltIntoFloorsHighAboveItsFoot)
{
	FHologramBench bench;
	const TWeakObjectPtr<AQPBuildable> actor = bench.Build(*GetRecipe(TEXT("HallFloor")), FTransform(FVector(900, 0, 2500)));
	ASSERT_TRUE(bench.World.StepUntil([&] { return !actor.IsValid(); })) << "floors have no actors while nobody is near";
	AQPHologram* const tower = bench.Hold(*GetRecipe(TEXT("DeliveryTower")));
	bench.AimAt(*tower, FVector::ZeroVector);
	EXPECT_TRUE(IsRefusedFor(*tower, UQPCDEncroachingClearance::StaticClass()));
	bench.AimAt(*tower, FVector(-200, 0, 0));
	EXPECT_FALSE(IsRefusedFor(*tower, UQPCDEncroachingClearance::StaticClass()));
}

TEST(DeliveryTower, CanBeBuiltOnlyOnce)
{
	FHologramBench bench;
	for (const bool isFirst : {true, false})
	{
		AQPHologram* const tower = bench.Hold(*GetRecipe(TEXT("DeliveryTower")));
		bench.AimAt(*tower, FVector(isFirst ? 0 : 9000, 0, 0));
		EXPECT_EQ(IsRefusedFor(*tower, UQPCDUniqueBuilding::StaticClass()), !isFirst);
		TArray<AActor*> parts;
		EXPECT_TRUE(!isFirst || tower->Construct(parts, FNetConstructionID()));
	}
}

TEST(Structures, LineUpWithTheFloorOfADesigner)
{
	const FContentFolder folder(TEXT("/Designers/"));
	folder.Write(TEXT("Designers.json"), R"({
		"Build_Odd": {
			"parent": "QPBuildableBlueprintDesigner",
			"mDimensions": [3, 3, 2],
			"components": { "BoxComponent": { "BoxExtent": [1200, 1200, 50], "RelativeLocation": [0, 0, 50] } }
		},
		"Build_Even": { "parent": "Build_Odd", "mDimensions": [2, 2, 2] }
	})");
	const struct
	{
		const TCHAR* Designer;
		const TCHAR* Building;
		FVector Aim;
		bool UsesGuidelines;
		FVector Place;
		FVector Heading = FVector::ForwardVector;
		int32 Scroll = 0;
	} cases[] = {
		{TEXT("Build_Odd"), TEXT("HallFloor"), {500, 130, 100}, true, {800, 0, 150}},
		{TEXT("Build_Odd"), TEXT("HallFloor"), {500, 130, 100}, false, {500, 100, 150}},
		{TEXT("Build_Even"), TEXT("HallFloor"), {500, -130, 100}, true, {400, -400, 150}},
		{TEXT("Build_Even"), TEXT("HallFloor"), {700, 0, 100}, false, {400, 0, 150}},
		{TEXT("Build_Odd"), TEXT("HalfFloor"), {1150, 130, 100}, false, {1000, 100, 150}, FVector::RightVector, 90},
		{TEXT("Build_Odd"), TEXT("HallWall"), {300, 10, 100}, false, {400, 0, 100}},
		{TEXT("Build_Even"), TEXT("HallWall"), {100, 300, 100}, false, {0, 400, 100}, FVector::BackwardVector},
		{TEXT("Build_Odd"), TEXT("Corner"), {500, 0, 100}, true, {400, 0, 100}, FVector::RightVector, 90},
		{TEXT("Build_Even"), TEXT("Walkway"), {130, -10, 100}, true, {100, -100, 100}},
		{TEXT("Build_Odd"), TEXT("RisingWalkway"), {130, 10, 100}, true, {200, 0, 100}, FVector::RightVector, 90},
	};
	FHologramBench bench;
	for (const double yaw : {0., 90.})
	{
		FTransform room(FRotator(0, yaw, 0), FVector(yaw * 1000, 0, 0));
		for (const auto& test : cases)
		{
			room.AddToTranslation(FVector(0, 10000, 0));
			SCOPED_TRACE(
				testing::PrintToString(FString::Printf(TEXT("%s in %s at %d"), test.Building, test.Designer, int32(yaw))));
			AActor* const designer = bench.World->SpawnActor<AActor>(
				LoadClass<AActor>(nullptr, *FString::Printf(TEXT("/Designers/%s.%s_C"), test.Designer, test.Designer)), room);
			AQPHologram* const hologram = bench.Hold(*GetRecipe(test.Building));
			hologram->SetSnapToGuideLines(test.UsesGuidelines);
			hologram->SetScrollRotateValue(test.Scroll);
			for (int32 frame = 0; frame < 2; ++frame)
			{
				bench.Aim(*hologram, LookAt(designer, room.TransformPosition(test.Aim), FVector::UpVector));
			}
			const FVector place = room.InverseTransformPosition(hologram->GetActorLocation());
			EXPECT_TRUE(place.Equals(test.Place, 0.1)) << testing::PrintToString(place.ToString());
			const FVector heading = room.InverseTransformVector(hologram->GetActorForwardVector());
			EXPECT_TRUE(heading.Equals(test.Heading, 0.01)) << testing::PrintToString(heading.ToString());
			EXPECT_TRUE(bench.CanStand(*hologram));
			hologram->Destroy();
		}
	}
}

TEST(Structures, LineUpWithBuildingsInADesigner)
{
	FLinesBench bench;
	AQPBuildableBlueprintDesigner* const room = bench.World->SpawnActor<AQPBuildableBlueprintDesigner>(
		LoadSample<AQPBuildableBlueprintDesigner>(TEXT("Blueprints/Build_DraftingRoom")), FTransform::Identity);
	const FTransform place(FVector(0, 700, 100));
	AQPBuildable* const smelter =
		bench.World->SpawnActorDeferred<AQPBuildable>(LoadSample<AQPBuildable>(TEXT("Machines/Build_SmallSmelter")), place);
	smelter->SetInsideBlueprintDesigner(room);
	smelter->FinishSpawning(place);
	room->OnBuildableConstructedInsideDesigner(smelter);

	AQPHologram* const preview = bench.Hold(*GetRecipe(TEXT("Recipes/BuildSmallSmelter")));
	bench.AimAt(*preview, FVector(0, -200, 100), room);
	EXPECT_TRUE(CastChecked<AQPBuildableHologram>(preview)->SnapLocationToGuidelines(preview->GetActorLocation()).mDidSnap);

	// The room is 32 m wide. Other buildings may stand right beside it, but nothing reaches through its walls.
	for (const auto& [x, canStand] : {TPair<double, bool>(2000, true), {1600, false}})
	{
		bench.AimAt(*preview, FVector(x, 0, 0));
		EXPECT_EQ(bench.CanStand(*preview), canStand) << x << ": " << bench.GetReasons(*preview);
	}
	// A row of floors does not lead out of the room.
	AQPFactoryBuildingHologram* const row = Cast<AQPFactoryBuildingHologram>(bench.Hold(*GetRecipe(TEXT("HallFloor"))));
	bench.AimAt(*row, FVector(400, -1200, 100), room);
	for (const int32 numOthers : {1, 2})
	{
		row->SetZoopAmount(FIntVector(numOthers, 0, 0));
		row->ResetConstructDisqualifiers();
		row->ValidatePlacementAndCost(bench.Inventory);
		EXPECT_EQ(bench.CanStand(*row), numOthers == 1) << bench.GetReasons(*row);
	}
	const FVector outside(0, 10000, 0);
	bench.Build(TEXT("/Game/Recipes/Recipe_BuildSmallSmelter"), outside);
	AQPHologram* const another = bench.Hold(*GetRecipe(TEXT("Blueprints/BuildDraftingRoom")));
	bench.AimAt(*another, outside + FVector(2100, 0, 0));
	EXPECT_TRUE(bench.CanStand(*another)) << bench.GetReasons(*another);
}

/** Ceilings lie between the tops of the walls, whichever was built first. */
TEST(Structures, CeilingsFitBetweenTheTopsOfWalls)
{
	FHologramBench bench;
	AQPBuildable* const floor = bench.Build(*GetRecipe(TEXT("HallFloor")), FTransform(FVector(0, 0, 50)));
	AQPBuildable* wall = nullptr;
	for (const double yaw : {0., 90., 180.})
	{
		const FRotator side(0, yaw, 0);
		wall = bench.Build(*GetRecipe(TEXT("HallWall")), FTransform(side, FVector(0, 0, 100) + side.Vector() * 400));
	}
	bench.Build(*GetRecipe(TEXT("Pillar")), FTransform(FVector(200, 200, 300)));
	bench.Build(*GetRecipe(TEXT("Corner")), FTransform(FVector(-200, 200, 100)));
	AQPHologram* const ceiling = bench.Hold(*GetRecipe(TEXT("HallFloor")));
	bench.Aim(*ceiling, LookAt(wall, wall->GetActorLocation() + FVector(10, 0, 380), FVector::ForwardVector));
	EXPECT_TRUE(ceiling->GetActorLocation().Equals(FVector(0, 0, 450), 0.1)) << ceiling->GetActorLocation();
	ASSERT_TRUE(bench.CanStand(*ceiling));
	bench.Build(*GetRecipe(TEXT("HallFloor")), ceiling->GetActorTransform());
	ceiling->Destroy();

	AQPHologram* const last = bench.Hold(*GetRecipe(TEXT("HallWall")));
	bench.Aim(*last, LookAt(floor, FVector(0, -380, 100), FVector::UpVector));
	EXPECT_TRUE(last->GetActorLocation().Equals(FVector(0, -400, 100), 0.1)) << last->GetActorLocation();
	EXPECT_TRUE(bench.CanStand(*last));
	AQPBuildable* const above = bench.Build(*GetRecipe(TEXT("HallWall")), FTransform(FRotator(0, -90, 0), FVector(0, -400, 500)));
	bench.Aim(*last, LookAt(above, FVector(0, -410, 550), -FVector::RightVector));
	EXPECT_TRUE(last->GetActorLocation().Equals(FVector(0, -400, 100), 0.1)) << last->GetActorLocation();
	EXPECT_TRUE(bench.CanStand(*last)) << "from outside, below the next storey";
	last->Destroy();

	AQPHologram* const second = bench.Hold(*GetRecipe(TEXT("Pillar")));
	bench.Aim(*second, LookAt(floor, FVector(-200, -200, 100), FVector::UpVector));
	EXPECT_TRUE(second->GetActorLocation().Equals(FVector(-200, -200, 300), 0.1)) << second->GetActorLocation();
	EXPECT_TRUE(bench.CanStand(*second));
	second->Destroy();

	// A wall in the middle of the ceiling is in the way.
	bench.Build(*GetRecipe(TEXT("HallWall")), FTransform(FVector(0, 5000, 100)));
	AQPHologram* const through = bench.Hold(*GetRecipe(TEXT("HallFloor")));
	bench.AimAt(*through, FVector(0, 5000, 200));
	EXPECT_FALSE(bench.CanStand(*through));
	through->Destroy();
	AQPHologram* const thick = bench.Hold(*GetRecipe(TEXT("ThickFloor")));
	bench.Build(*GetRecipe(TEXT("Pillar")), FTransform(FVector(0, 10000, 200)));
	bench.AimAt(*thick, FVector(0, 10000, 200));
	EXPECT_FALSE(bench.CanStand(*thick)) << "it would swallow the pillar";
}

/** Gables and ceilings begin at the foot of an upright wall. */
TEST(Structures, WallsShareAnEdgeOnlyIfTheyLeanApart)
{
	const struct
	{
		const TCHAR* First;
		const TCHAR* Second;
		double Turn;
		bool CanStand;
	} cases[] = {
		{TEXT("HallWall"), TEXT("HallWall"), 0, false},
		{TEXT("HallWall"), TEXT("HallWall"), 180, false},
		{TEXT("HallWall"), TEXT("LeaningWall"), 0, true},
		{TEXT("LeaningWall"), TEXT("HallWall"), 0, true},
		{TEXT("LeaningWall"), TEXT("LeaningWall"), 0, false},
		{TEXT("LeaningWall"), TEXT("LeaningWall"), 180, true},
	};
	FHologramBench bench;
	FTransform place;
	for (const auto& [first, second, turn, canStand] : cases)
	{
		for (const bool isFirstTurned : {true, false})
		{
			place.AddToTranslation(FVector(0, 10000, 0));
			AQPBuildable* const floor = bench.Build(*GetRecipe(TEXT("HallFloor")), place);
			const FVector edge = place.GetLocation() + FVector(400, 0, 50);
			bench.Build(*GetRecipe(first), FTransform(FRotator(0, isFirstTurned ? turn : 0, 0), edge));
			AQPHologram* const wall = bench.Hold(*GetRecipe(second));
			wall->SetScrollRotateValue(isFirstTurned ? 0 : int32(turn));
			bench.Aim(*wall, LookAt(floor, edge - FVector(100, 0, 0), FVector::UpVector));
			EXPECT_TRUE(wall->GetActorLocation().Equals(edge, 0.1)) << wall->GetActorLocation();
			EXPECT_EQ(bench.CanStand(*wall), canStand)
				<< testing::PrintToString(FString(second)) << " at " << testing::PrintToString(FString(first)) << turn;
			wall->Destroy();
		}
	}
}

/** For example, a walkway leads from a door down to the yard. */
TEST(Structures, WalkwaysLeadFromAWallDownToALowerFloor)
{
	FHologramBench bench;
	// The house was built from a blueprint.
	AQPBlueprintProxy* const house = bench.World.SpawnDeferred<AQPBlueprintProxy>();
	house->Setup(FText(), FBox(FVector(-2000), FVector(2000)));
	house->FinishSpawning(FTransform::Identity);
	bench.Build(*GetRecipe(TEXT("HallFloor")), FTransform(FVector(-400, 0, 150)));
	bench.Build(*GetRecipe(TEXT("HallFloor")), FTransform(FVector(400, 0, 50)));
	AQPBuildable* const wall = bench.Build(*GetRecipe(TEXT("HallWall")), FTransform(FVector(0, 0, 200)));
	AQPHologram* const walkway = bench.Hold(*GetRecipe(TEXT("RisingWalkway")));
	walkway->SetScrollRotateValue(180);
	bench.Aim(*walkway, LookAt(wall, FVector(0, 0, 250), FVector::ForwardVector));
	EXPECT_TRUE(walkway->GetActorLocation().Equals(FVector(100, 0, 100), 1)) << walkway->GetActorLocation();
	EXPECT_TRUE(bench.CanStand(*walkway));
	walkway->SetScrollRotateValue(0);
	bench.Aim(*walkway, LookAt(wall, FVector(0, 0, 250), FVector::BackwardVector));
	EXPECT_FALSE(bench.CanStand(*walkway)) << "in the floor";
}

/** The invisible box around a blueprint is not the ground. */
TEST(Structures, StandInAHouseThatWasBuiltFromABlueprint)
{
	FLinesBench bench;
	AQPBlueprintProxy* const house = bench.World.SpawnDeferred<AQPBlueprintProxy>();
	house->Setup(FText(), FBox(FVector(-4000), FVector(4000)));
	house->FinishSpawning(FTransform::Identity);
	const auto build = [&](const TCHAR* recipe, const FVector& place)
	{ return bench.Place(*GetRecipe(recipe), FTransform(place)); };

	bench.AddGround(FVector(0, 0, -200), 1000);
	AQPBuildable* const floor = build(TEXT("HallFloor"), FVector(0, 0, 50));
	AQPBuildable* const wall = build(TEXT("HallWall"), FVector(400, 0, 500));
	// A platform on a slope: the ground covers one half of the gap below its edge.
	build(TEXT("HallFloor"), FVector(3000, 0, 300));
	bench.AddGround(FVector(3400, -550, 250), 600);
	AQPBuildable* const wallOfPlatform = build(TEXT("HallWall"), FVector(3400, 0, 350));
	AQPBuildable* const besideSlope = build(TEXT("HallWall"), FVector(3200, 400, 100));
	AQPBuildable* const ladder = build(TEXT("Ladder"), FVector(-1000, 0, 300));
	CastChecked<AQPBuildableLadder>(ladder)->SetNumSegments(1, true);
	const struct
	{
		const TCHAR* Building;
		AQPBuildable* Other;
		FVector Aim;
		FVector Normal;
		FVector Place;
	} cases[] = {
		{TEXT("Pillar"), floor, {100, 100, 100}, FVector::UpVector, {100, 100, 300}},
		// This wall covers the side of the floor, although the rest of the wall is in the ground.
		{TEXT("HallWall"), floor, {-400, 10, 20}, FVector::BackwardVector, {-400, 0, -300}},
		{TEXT("HallWall"), wall, {390, 0, 550}, FVector::BackwardVector, {400, 0, 100}},
		{TEXT("HallWall"), wallOfPlatform, {3390, 0, 400}, FVector::BackwardVector, {3400, 0, -50}},
		// Rows may lead into the slope.
		{TEXT("Railing"), besideSlope, {3190, 50, 200}, FVector::BackwardVector, {3200, -400, 100}},
		{TEXT("Ladder"), ladder, {-1000, 0, 310}, FVector::ForwardVector, {-1000, 0, 200}},
	};
	for (const auto& test : cases)
	{
		AQPHologram* const hologram = bench.Hold(*GetRecipe(test.Building));
		bench.Aim(*hologram, LookAt(test.Other, test.Aim, test.Normal));
		EXPECT_TRUE(hologram->GetActorLocation().Equals(test.Place, 0.1)) << hologram->GetActorLocation();
		EXPECT_TRUE(bench.CanStand(*hologram)) << FString(test.Building) << " " << bench.GetReasons(*hologram);
		hologram->Destroy();
	}

	// A lift leads down from a machine on an upper floor.
	AQPBuildable* const smelter = build(TEXT("Recipes/BuildSmallSmelter"), FVector(0, 2000, 1000));
	AQPHologram* const lift = bench.Hold(*GetRecipe(TEXT("Conveyors/BuildLift")));
	bench.AimAt(*lift, FVector(200, 2000, 1100), smelter);
	EXPECT_FALSE(bench.Click(*lift));
	bench.AimAt(*lift, lift->GetActorLocation() - FVector(0, 0, 600));
	EXPECT_TRUE(bench.CanStand(*lift)) << bench.GetReasons(*lift);

	// A power pole in the middle of a wire
	AQPHologram* const line = bench.Hold(*GetRecipe(TEXT("Recipes/BuildPowerLine")));
	for (const double y : {-1000., -2000.})
	{
		bench.AimAt(*line, FVector(0, y, 100), build(TEXT("Recipes/BuildLowPole"), FVector(0, y, 0)));
		bench.Click(*line);
	}
	TArray<AActor*> parts;
	AQPBuildableWire* const wire = bench.Construct<AQPBuildableWire>(*line, parts);
	ASSERT_TRUE(wire);
	AQPHologram* const pole = bench.Hold(*GetRecipe(TEXT("Recipes/BuildLowPole")));
	bench.AimAt(*pole, (wire->GetConnectionLocation(0) + wire->GetConnectionLocation(1)) / 2, wire);
	EXPECT_FALSE(bench.Click(*pole));
	pole->SetSnapToGuideLines(true);
	bench.AimAt(*pole, FVector(50, -1500, 0));
	EXPECT_NEAR(pole->GetActorLocation().Z, 0, 1);
	EXPECT_TRUE(bench.CanStand(*pole)) << bench.GetReasons(*pole);
}

/** Players would not find a building that lies completely in the ground. A landscape has no volume that buildings could overlap. */
TEST(Structures, AreNotBuriedInAHill)
{
	const FVector front = FVector::ForwardVector;
	const struct
	{
		const TCHAR* Other;
		/** Height of the other building above the ground. */
		double Height;
		const TCHAR* Building;
		/** Relative to the other building. */
		FVector Aim;
		FVector Normal;
		bool IsVisible;
	} cases[] = {
		{TEXT("HallWall"), 0, TEXT("HallWall"), {10, 0, 50}, front, false},
		{TEXT("HallWall"), 150, TEXT("HallWall"), {10, 0, 50}, front, true},
		{TEXT("Pillar"), 200, TEXT("Pillar"), {100, 0, -150}, front, false},
		{TEXT("HallFloor"), -30, TEXT("Ladder"), {400, 0, 40}, front, false},
		{TEXT("HallFloor"), 0, TEXT("RisingWalkway"), {-350, 0, -20}, -front, false},
		// The upper half of a pillar that lies on the ground is visible, and so is one side of a ladder at a pillar.
		{TEXT("HallFloor"), -30, TEXT("Pillar"), {400, 0, 40}, front, true},
		{TEXT("Pillar"), 200, TEXT("Ladder"), {100, 0, -100}, front, true},
	};
	FHologramBench bench;
	bench.World->SpawnActor<AActor>(LoadSample<AActor>(TEXT("World/Landscape_Hills")), FTransform(FVector(-50000, -50000, 0)));
	FVector place(0, -9000, 0);
	for (const auto& test : cases)
	{
		place.Y += 3000;
		FHitResult ground;
		ASSERT_TRUE(bench.World->LineTraceSingleByChannel(
			ground, place + FVector(0, 0, 9000), place - FVector(0, 0, 9000), ECC_Visibility));
		const FVector location = ground.Location + FVector(0, 0, test.Height);
		AQPBuildable* const other = bench.Build(*GetRecipe(test.Other), FTransform(location));
		AQPHologram* const hologram = bench.Hold(*GetRecipe(test.Building));
		bench.Aim(*hologram, LookAt(other, location + test.Aim, test.Normal));
		EXPECT_EQ(bench.CanStand(*hologram), test.IsVisible)
			<< FString(test.Building) << " " << FLinesBench::GetReasons(*hologram) << (hologram->GetActorLocation() - location);
		hologram->Destroy();
	}
}

/** Half of a pillar hangs below the floor that it supports. Small deviations are allowed. */
TEST(Structures, PillarsFitBelowRotatedFloors)
{
	FHologramBench bench;
	for (const double yaw : {0., 5., 20., 37.})
	{
		const FTransform place(FRotator(0, yaw, 0), FVector(4000, yaw * 1000, 1050));
		AQPBuildable* const floor = bench.Build(*GetRecipe(TEXT("HallFloor")), place);
		AQPHologram* const pillar = bench.Hold(*GetRecipe(TEXT("Pillar")));
		bench.Aim(*pillar, LookAt(floor, place.TransformPosition(FVector(0, 0, -50)), FVector::DownVector));
		EXPECT_NEAR(pillar->GetActorLocation().Z, 800, 0.1);
		EXPECT_TRUE(bench.CanStand(*pillar)) << yaw;
		pillar->Destroy();
	}
}

TEST(Holes, GoThroughAllFloorsThatLieOnEachOther)
{
	FHologramBench bench;
	bench.Build(*GetRecipe(TEXT("ThickFloor")), FTransform(FVector(0, 0, 250)));
	bench.Build(*GetRecipe(TEXT("ThickFloor")), FTransform(FVector(0, 0, 650)));
	// There is a gap below this floor, so the hole does not go through it.
	bench.Build(*GetRecipe(TEXT("HallFloor")), FTransform(FVector(0, 0, 950)));
	// Waits until the temporary actors of these floors are gone.
	bench.World.Step(0.1f, 30);
	AQPBuildable* const floor = bench.Build(*GetRecipe(TEXT("HallFloor")), FTransform::Identity);
	AQPGameState::Find(bench.World)->SetCheatNoCost(true);
	AQPHologram* const hole = bench.Hold(*GetRecipe(TEXT("LiftHole")));
	const int32 price = hole->GetBaseCost()[0].Amount;
	bench.Aim(*hole, LookAt(floor, FVector(0, 0, -50), FVector::DownVector));
	EXPECT_TRUE(hole->GetActorLocation().Equals(FVector(0, 0, 400), 0.1));
	EXPECT_EQ(hole->GetCost(false)[0].Amount, 2 * price) << "nine metres";
	// All pieces have the color of a preview, also those that a thicker floor has added.
	const auto countPieces = [hole]
	{
		int32 count = 0;
		for (const UStaticMeshComponent* const mesh : TInlineComponentArray<UStaticMeshComponent*>(hole))
		{
			if (mesh->ComponentHasTag(AQPHologram::HOLOGRAM_MESH_TAG))
			{
				EXPECT_EQ(mesh->CustomDepthStencilValue, int32(EOutlineColor::OC_HOLOGRAM));
				++count;
			}
		}
		return count;
	};
	const int32 numPieces = countPieces();
	bench.Build(*GetRecipe(TEXT("HallFloor")), FTransform(FVector(0, 3000, 0)));
	AQPBuildable* const upper = bench.Build(*GetRecipe(TEXT("HallFloor")), FTransform(FVector(0, 3000, 100)));
	bench.Aim(*hole, LookAt(upper, FVector(0, 3000, 150), FVector::UpVector));
	EXPECT_TRUE(hole->GetActorLocation().Equals(FVector(0, 3000, 50), 0.1)) << hole->GetActorLocation();
	EXPECT_LT(countPieces(), numPieces) << "a thinner floor needs fewer pieces";

	// It stays in the floor when the player nudges it, and cannot leave it.
	hole->LockHologramPosition(true);
	for (const auto& [way, canStand] : {TPair<FVector, bool>({300, 0, 100}, true), {{500, 0, 0}, false}, {{0, 500, 0}, false}})
	{
		hole->SetNudgeOffset(way);
		hole->SetHologramNudgeLocation();
		hole->ResetConstructDisqualifiers();
		hole->ValidatePlacementAndCost(bench.Inventory);
		EXPECT_EQ(bench.CanStand(*hole), canStand) << way;
		EXPECT_TRUE(!canStand || FMath::IsNearlyEqual(hole->GetActorLocation().Z, 50., 0.1)) << hole->GetActorLocation();
	}
	hole->LockHologramPosition(false);
	// A hole may lie on the edge between two floors.
	AQPBuildable* const left = bench.Build(*GetRecipe(TEXT("HallFloor")), FTransform(FVector(0, 6000, 0)));
	bench.Build(*GetRecipe(TEXT("HallFloor")), FTransform(FVector(0, 6800, 0)));
	bench.Aim(*hole, LookAt(left, FVector(0, 6390, 50), FVector::UpVector));
	EXPECT_EQ(hole->GetActorLocation(), FVector(0, 6400, 0));
	EXPECT_TRUE(bench.CanStand(*hole)) << FLinesBench::GetReasons(*hole);
	// It cannot be 60 m long.
	for (int32 storey = 1; storey <= 15; ++storey)
	{
		bench.Build(*GetRecipe(TEXT("ThickFloor")), FTransform(FVector(0, 6000, storey * 400 - 150)));
	}
	bench.Aim(*hole, LookAt(left, FVector(0, 6000, -50), FVector::DownVector));
	EXPECT_FALSE(bench.CanStand(*hole)) << hole->GetActorLocation();
	bench.AimAt(*hole, FVector(2000, 0, 0));
	EXPECT_EQ(hole->GetCost(false)[0].Amount, price);
	EXPECT_TRUE(IsRefusedFor(*hole, UQPCDMustSnap::StaticClass()));
}

TEST(BaseCentre, CanBeBuiltOnlyOnceWithItsParts)
{
	FHologramBench bench;
	// The preview shows the parts that the base will have.
	AQPTutorialIntroManager* const intro = AQPTutorialIntroManager::Get(bench.World);
	for (const auto& [level, numShown] : {std::pair(2, 5), std::pair(0, 4)})
	{
		intro->SetTradingPostLevel(level);
		AQPHologram* const preview = bench.Hold(*GetRecipe(TEXT("BaseCentre")));
		bench.AimAt(*preview, FVector(1000, 0, 0));
		const auto isShown = [](AQPHologram* part) { return part->FindComponentByClass<UStaticMeshComponent>()->IsVisible(); };
		EXPECT_EQ(preview->GetHologramChildren().FilterByPredicate(isShown).Num(), numShown) << level;
		preview->Destroy();
	}
	AQPHologram* const first = bench.Hold(*GetRecipe(TEXT("BaseCentre")));
	first->SetScrollRotateValue(90);
	bench.AimAt(*first, FVector(1000, 0, 0));
	TArray<AActor*> parts;
	AActor* const base = first->Construct(parts, FNetConstructionID());
	EXPECT_EQ(parts.Num(), 5);
	for (AActor* const part : parts)
	{
		EXPECT_TRUE(part->GetActorLocation().Equals(base->GetActorLocation() + FVector(0, 0, 100), 600));
		EXPECT_NEAR(part->GetActorRotation().Yaw, 90, 0.1);
		const auto isInside = [part](const AActor* other)
		{ return FVector::Dist(other->GetActorLocation(), part->GetActorLocation()) < 50; };
		EXPECT_EQ(parts.FilterByPredicate(isInside).Num(), 1) << "each part has a place of its own";
	}
	TArray<AActor*> takenDownWithIt;
	IQPDismantleInterface::Execute_GetChildDismantleActors(base, takenDownWithIt);
	EXPECT_EQ(takenDownWithIt.Num(), 8) << "also those that it puts up itself";
	for (const AActor* const part : takenDownWithIt)
	{
		EXPECT_EQ(CastChecked<AQPBuildable>(part)->GetParentBuildableActor(), base) << "players dismantle only all of it";
	}

	// Each upgrade shows more parts.
	const auto countHidden = [&takenDownWithIt]
	{ return takenDownWithIt.FilterByPredicate([](const AActor* part) { return part->IsHidden(); }).Num(); };
	for (AActor* const part : takenDownWithIt)
	{
		CastChecked<AQPBuildable>(part)->SetIsPlayingBuildEffect(false);
	}
	for (const auto& [level, numHidden] : {std::pair(1, 3), std::pair(2, 2), std::pair(3, 0), std::pair(0, 3)})
	{
		intro->SetTradingPostLevel(level);
		EXPECT_EQ(countHidden(), numHidden) << level;
	}

	AQPHologram* const second = bench.Hold(*GetRecipe(TEXT("BaseCentre")));
	bench.AimAt(*second, FVector(9000, 0, 0));
	EXPECT_TRUE(IsRefusedFor(*second, UQPCDUniqueBuilding::StaticClass()));

	base->Destroy();
	bench.AimAt(*second, FVector(9000, 0, 0));
	EXPECT_FALSE(IsRefusedFor(*second, UQPCDUniqueBuilding::StaticClass()));
}
