// Part of the build gun's state text: where floors, walls and similar pieces will stand in relation to each other

#include "HallPieces.h"

#include "Blueprints/QPBlueprintDesignerHologram.h"
#include "Blueprints/QPBlueprintHologram.h"
#include "Blueprints/QPBuildableBlueprintDesigner.h"
#include "Buildables/QPDismantleInterface.h"
#include "BuildGun/QPBuildGun.h"
#include "Character/QPCharacterPlayer.h"
#include "Common/QPClearanceInterface.h"
#include "Decor/QPBuildableFactoryBuilding.h"
#include "Decor/QPBuildableLadder.h"
#include "Decor/QPBuildablePillar.h"
#include "Decor/QPBuildableRamp.h"
#include "Decor/QPBuildableStair.h"
#include "Decor/QPBuildableWalkway.h"
#include "Decor/QPBuildableWall.h"
#include "Directions.h"
#include "Engine/HitResult.h"
#include "Engine/World.h"
#include "Holograms/QPHologramHelpers.h"
#include "Holograms/Structures/QPBeamHologram.h"
#include "Holograms/Structures/QPLadderHologram.h"
#include "Holograms/Structures/QPWallAttachmentHologram.h"
#include "Holograms/Structures/QPWallHologram.h"
#include "MachinePreviews.h"
#include "SampleBuildState.h"
#include "ThingNames.h"

namespace
{
	constexpr double Meter = 100;

	/** Where a preview touches another piece. Boxes and vectors are relative to `Frame`. */
	struct FTouch
	{
		FTouch(const AQPHologram& preview, const AQPBuildable& piece)
			// Leaves out pitch and roll, because beams can point in any direction.
			: Frame(FRotator(0, piece.GetActorRotation().Yaw, 0), piece.GetActorLocation())
			, Piece(piece.GetCombinedClearanceBox().TransformBy(piece.GetActorTransform().GetRelativeTransform(Frame)))
			, Preview(GetPreviewBox(preview).TransformBy(preview.GetActorTransform().GetRelativeTransform(Frame)))
			, Offset(Preview.GetCenter() - Piece.GetCenter())
		{
		}

		/** Returns true if the preview hangs on the piece without a space of its own, or if it is inside the piece. */
		bool IsPartOfPiece() const
		{
			constexpr double Deep = 5;
			return !Preview.IsValid || !Piece.IsValid || Piece.ExpandBy(-Deep).IsInside(Preview.GetCenter());
		}
		/** Returns false if the preview is above or below the piece. A wall can do so although it touches only the edge of a floor. */
		bool IsBeside() const
		{
			constexpr double SameHeight = 1;
			// Minimum slope of the way up to a wall that leans outward
			constexpr double Slope = 0.8;
			const FVector gap = Offset.GetAbs() - Preview.GetExtent() - Piece.GetExtent();
			const FVector way = Preview.GetCenter() - Piece.GetClosestPointTo(Preview.GetCenter());
			return FMath::Abs(Offset.Z) < SameHeight || (FMath::Max(gap.X, gap.Y) >= 0 && gap.Z < 0) ||
				   FMath::Abs(way.Z) < Slope * way.Size2D();
		}
		/** Returns the horizontal direction from the middle of the piece to the preview. Zero if the preview covers the middle. */
		FVector GetSide() const
		{
			constexpr double Clearly = 0.4;
			const FVector offset = Offset / Preview.GetExtent().ComponentMax(Piece.GetExtent());
			const int32 axis = FMath::Abs(offset.X) > FMath::Abs(offset.Y) ? 0 : 1;
			FVector side = FVector::ZeroVector;
			side[axis] = IsBeside() || FMath::Abs(offset[axis]) > Clearly ? FMath::Sign(offset[axis]) : 0.;
			return Frame.TransformVectorNoScale(side);
		}

		/** Returns true if the piece is directly below or above the player. */
		bool IsUnderOrOver(const AQPCharacterPlayer& body) const
		{
			const FVector place = Frame.InverseTransformPosition(body.GetActorLocation());
			return Piece.IsInsideOrOn(FVector(place.X, place.Y, Piece.GetCenter().Z));
		}

		FTransform Frame;
		// Bounds
		FBox Piece;
		FBox Preview;
		/** From the center of the piece to the center of the preview. */
		FVector Offset;
	};

	/** Returns "the top of " or "the foot of " if the preview is beside one end of a high piece, such as a wall. */
	const TCHAR* TellEnd(const FTouch& touch)
	{
		constexpr double High = 3 * Meter;
		constexpr double NearEnd = 0.3;
		const double size = touch.Piece.GetSize().Z;
		return !touch.IsBeside() || size < High   ? TEXT("")
			   : touch.Offset.Z > NearEnd * size  ? TEXT("the top of ")
			   : touch.Offset.Z < -NearEnd * size ? TEXT("the foot of ")
												  : TEXT("");
	}

	/** Returns true if the preview is a wall at an edge where another floor begins. Players often build such walls by mistake. */
	bool IsBetweenFloors(const AQPCharacterPlayer& body, const AQPHologram& preview, const FTouch& touch)
	{
		constexpr double BehindEdge = Meter / 2;
		const FVector height(0, 0, Meter / 4);
		const FVector edge(touch.Preview.GetCenter().X, touch.Preview.GetCenter().Y, touch.Piece.Max.Z);
		const FVector place = touch.Frame.TransformPosition(edge) + touch.GetSide() * BehindEdge;
		FHitResult hit;
		const bool isHit = preview.IsA<AQPWallHologram>() && touch.Offset.Z > 0 &&
						   body.GetWorld()->LineTraceSingleByChannel(hit, place + height, place - height, ECC_Pawn,
							   FCollisionQueryParams(TEXT("NextFloor"), false, &body));
		const AActor* const thing = isHit ? FindThing(hit) : nullptr;
		return thing && thing->IsA<AQPBuildableFoundation>();
	}

	/**
	 * Tells players where to look if a floor would cover another one or stand at the foot of a wall, if a wall would hang down, or if
	 * a ladder would lead nowhere.
	 */
	const TCHAR* TellOtherAim(
		const AQPCharacterPlayer& body, const AQPHologram& preview, const AQPBuildable& piece, const FTouch& touch)
	{
		if (preview.IsA<AQPLadderHologram>())
		{
			// A ladder leads onto a floor only at the edge.
			return piece.IsA<AQPBuildableFoundation>() &&
						   touch.Preview.Max.Z < touch.Piece.GetCenter().Z - touch.Piece.GetExtent().Z / 2
					   ? TEXT("; ends below it: to get onto it, step back and look at its edge")
					   : TEXT("");
		}
		const double feet = body.GetActorLocation().Z - body.GetDefaultHalfHeight() - piece.GetActorLocation().Z;
		const bool isOnGround = feet > touch.Piece.Min.Z - Meter && feet < touch.Piece.Max.Z - Meter / 4;
		const bool isFloor = preview.GetBuildClass()->IsChildOf<AQPBuildableFoundation>();
		// Walls can only hang from pillars. Other pieces than walls and floors also connect to the sides of a floor.
		const bool canChooseEnd = isFloor || (preview.IsA<AQPWallHologram>() && !piece.IsA<AQPBuildablePillar>());
		const bool isBelow = touch.Offset.Z < 0 && !touch.IsUnderOrOver(body);
		const bool isAtFoot = touch.IsBeside() && touch.Offset.Z < 0 && piece.IsA<AQPBuildableWall>();
		return isAtFoot && isFloor ? TEXT("; to build the next storey, look higher")
			   : touch.IsBeside()  ? TEXT("")
			   : isFloor && piece.IsA<AQPBuildableFoundation>()
				   ? (isOnGround ? TEXT("; to build beside it, look at the ground there")
								 : TEXT("; to build beside it, look near its edge"))
			   : isBelow && canChooseEnd ? TEXT("; to build on top of it, look higher")
										 : TEXT("");
	}

	/** Returns the player who holds the preview. Null on other computers. */
	const AQPCharacterPlayer* FindBuilder(const AQPHologram& preview)
	{
		return Cast<AQPCharacterPlayer>(preview.GetConstructionInstigator());
	}

	/** Warns if something above the ladder keeps players from leaving it, such as the floor to which it should lead. */
	FString TellCeiling(const AQPCharacterPlayer& body, const AQPHologram& ladder)
	{
		constexpr double BeforeLadder = Meter / 2;
		const FBox box = GetPreviewBox(ladder);
		const auto getPlace = [&](double height)
		{ return ladder.GetActorTransform().TransformPosition(FVector(BeforeLadder, 0, height)); };
		FCollisionQueryParams params(TEXT("LadderCeiling"), false, &body);
		params.AddIgnoredActor(&ladder);
		FHitResult hit;
		body.GetWorld()->LineTraceSingleByChannel(
			hit, getPlace(box.GetCenter().Z), getPlace(box.Max.Z + 2 * body.GetDefaultHalfHeight()), ECC_Pawn, params);
		const AActor* const ceiling = FindThing(hit);
		return ceiling ? FString::Printf(TEXT("; leads nowhere, because %s is above it: build it at the edge of the upper floor"),
							 *GetThingName(*ceiling))
					   : FString();
	}
}

FBox GetPreviewBox(const AQPHologram& preview)
{
	TArray<const FQPClearanceData*> parts;
	preview.GetClearanceData(parts);
	return FHologramHelpers::CreateBoxFromCombinedClearanceData(parts, false);
}

FString TellSize(const AQPCharacterPlayer* body, const AQPHologram& preview)
{
	const AQPBlueprintHologram* const blueprint = Cast<AQPBlueprintHologram>(&preview);
	if (!body || !(blueprint || preview.IsA<AQPBlueprintDesignerHologram>()))
	{
		return FString();
	}
	const FBox room = blueprint ? blueprint->GetBlueprintBounds() : GetPreviewBox(preview);
	const FVector size = room.GetSize() / Meter;
	const FVector front = FRotator(0, body->GetViewRotation().Yaw, 0).UnrotateVector(preview.GetActorForwardVector());
	const bool isSideways = FMath::Abs(front.Y) > FMath::Abs(front.X);
	const auto tell = [isSideways](const FVector& meters)
	{
		return FString::Printf(TEXT("%.0f m wide, %.0f m deep, %.0f m high"), isSideways ? meters.X : meters.Y,
			isSideways ? meters.Y : meters.X, FMath::CeilToDouble(meters.Z));
	};
	const auto* const designer = Cast<AQPBuildableBlueprintDesigner>(preview.GetBuildClass()->GetDefaultObject());
	return TEXT("; ") + tell(size) +
		   (designer ? TEXT("; what you build inside can be ") + tell(designer->GetBlueprintDesignerSize() / Meter) : FString());
}

FString TellPlaceAtPiece(const AQPHologram& preview)
{
	const AQPCharacterPlayer* const body = FindBuilder(preview);
	const AQPBuildableHologram* const building = Cast<AQPBuildableHologram>(&preview);
	const auto* const piece = building ? Cast<AQPBuildableFactoryBuilding>(building->GetSnappedBuilding()) : nullptr;
	const TOptional<FTouch> touch = piece ? FTouch(preview, *piece) : TOptional<FTouch>();
	// Wall sockets and similar attachments hang on the piece.
	if (!body || !touch || !IQPDismantleInterface::IsStillThere(piece) || touch->IsPartOfPiece() ||
		preview.IsA<AQPWallAttachmentHologram>())
	{
		return FString();
	}
	const FVector side = touch->GetSide();
	const FString sideName = touch->IsUnderOrOver(*body) ? TellSide(*body, side).Replace(TEXT("toward you"), TEXT("behind you"))
														 : TellSide(*body, side);
	return TEXT("; connects to ") + FString(TellEnd(*touch)) + GetFullName(*piece) +
		   (touch->IsBeside()        ? TEXT(", beside it")
			   : touch->Offset.Z > 0 ? TEXT(", on top of it")
									 : TEXT(", below it")) +
		   (side.IsZero() ? FString() : (touch->IsBeside() ? TEXT(", ") : TEXT(", at its edge ")) + sideName) +
		   (IsBetweenFloors(*body, preview, *touch) ? TEXT(", between two floors") : TEXT("")) +
		   TellOtherAim(*body, preview, *piece, *touch);
}

FString TellHeightOfFloor(const AQPHologram& preview)
{
	constexpr double HighestJump = 2 * Meter;
	const AQPCharacterPlayer* const body = FindBuilder(preview);
	const AQPBuildableFoundation* const floor = Cast<AQPBuildableFoundation>(preview.GetBuildClass()->GetDefaultObject());
	const bool isHigh = floor && !floor->IsA<AQPBuildableRamp>() && floor->mHeight > HighestJump;
	// Beside another floor, its top is at the height of that floor.
	const double feet = body ? body->GetActorLocation().Z - body->GetDefaultHalfHeight() : 0.;
	return isHigh && preview.GetActorLocation().Z + floor->mHeight / 2 > feet + Meter
			   ? FString::Printf(TEXT("; %.0f m high, so you need a ramp or stairs to get onto it"), floor->mHeight / Meter)
			   : FString();
}

FString TellRise(const AQPCharacterPlayer* body, const AQPHologram& preview)
{
	const UObject* const type = preview.GetBuildClass()->GetDefaultObject();
	const AQPBuildableRamp* const ramp = Cast<AQPBuildableRamp>(type);
	const AQPBuildableWalkway* const walkway = Cast<AQPBuildableWalkway>(type);
	const bool isRamp = ramp && !ramp->mIsInverted;
	if (!body || !(isRamp || (walkway && walkway->mElevation > 0) || type->IsA<AQPBuildableStair>()))
	{
		return FString();
	}
	return TEXT("; rises ") + TellSide(*body, preview.GetActorForwardVector() * (isRamp ? -1 : 1)) + TellTurning(*body, preview);
}

bool NeedsTwoClicks(const AQPHologram& preview)
{
	return preview.IsA<AQPLadderHologram>() || preview.IsA<AQPBeamHologram>() ||
		   (preview.CanBeZooped() && !preview.IsCurrentBuildMode(preview.GetDefaultBuildGunMode()));
}

FString TellReach(const AQPHologram& preview)
{
	const AQPCharacterPlayer* const body = FindBuilder(preview);
	if (const auto* const ladder = Cast<AQPBuildableLadder>(preview.GetBuildClass()->GetDefaultObject()))
	{
		// Each segment costs the full price.
		return FString::Printf(TEXT("; %.0f m high: look up or down to change that"),
				   preview.GetBaseCostMultiplier() * ladder->GetLadderMeshHeight() / Meter) +
			   (body ? TellCeiling(*body, preview) : FString());
	}
	if (body && preview.IsA<AQPBeamHologram>())
	{
		const FVector end = preview.GetActorTransform().TransformPosition(FVector(GetPreviewBox(preview).Max.X, 0, 0));
		return TEXT("; its end is ") + TellWay(*body, end);
	}
	const USampleBuildState* const state = body ? Cast<USampleBuildState>(body->GetBuildGun()->GetCurrentState()) : nullptr;
	if (!state || !NeedsTwoClicks(preview))
	{
		return FString();
	}
	// Walls can form several rows above each other.
	const int32 count = FMath::Max(preview.GetBaseCostMultiplier(), state->GetRowLength() + 1);
	return count > 1 ? FString::Printf(TEXT("; %d in a row, the last one %s"), count, *TellWay(*body, state->GetEndOfRow()))
					 : FString(TEXT("; look where the row should end"));
}
