#pragma once

#include "Buildables/QPBuildable.h"
#include "Math/RandomStream.h"
#include "SamplePackingGame.generated.h"

/** A level of the packing game. Its crates come in the same order for all players. */
USTRUCT()
struct FSamplePackingBox
{
	GENERATED_BODY()

	UPROPERTY(EditDefaultsOnly)
	FString Name;
	/** Number of columns, at most 16. */
	UPROPERTY(EditDefaultsOnly)
	int32 Width = 6;
	UPROPERTY(EditDefaultsOnly)
	int32 Height = 10;
	/** Random seed for the order of the crates. */
	UPROPERTY(EditDefaultsOnly)
	int32 Order = 0;
};

/** The packing minigame of the base center. Players fill a box with crates, leaving no gaps. */
UCLASS()
class SAMPLESCRIPTS_API ASamplePackingGame : public AQPBuildable
{
	GENERATED_BODY()
public:
	const TArray<FSamplePackingBox>& GetBoxes() const { return Boxes; }

private:
	UPROPERTY(EditDefaultsOnly)
	TArray<FSamplePackingBox> Boxes;
};

/**
 * One game of a player. A crate hangs above the box until it is dropped. Rows without a gap are removed.
 *
 * The sequence of drops determines the result, so the server replays it to verify the points.
 */
class SAMPLESCRIPTS_API FPackingRound
{
public:
	static constexpr int32 MostCrates = 60;

	explicit FPackingRound(const FSamplePackingBox& box);
	/** Replays a finished game, in which the crates were dropped as in `drops`. */
	FPackingRound(const FSamplePackingBox& box, const TArray<uint8>& drops);

	void Move(int32 columns);
	void Turn();
	void Drop();

	/** Returns true if the box is full or all crates are used. */
	bool IsOver() const { return bIsFull || Drops.Num() == MostCrates; }
	int32 GetPoints() const { return Points; }
	const TArray<uint8>& GetDrops() const { return Drops; }
	/** Returns a text drawing of the crate, the box, and the place where the crate would land. */
	FString Draw() const;

private:
	/** Returns the cells of the current crate, relative to its lower left corner. */
	TArray<FIntPoint> GetCrate() const;
	int32 FindRest() const;
	void TakeCrate();

	const FSamplePackingBox Box;
	const FRandomStream Kinds;
	/** Filled cells as a bit mask per row, from the bottom up. */
	TArray<uint32> Rows;
	int32 Kind = 0;
	int32 Turns = 0;
	int32 Column = 0;
	/** Column and rotation of each dropped crate: column + 16 * number of turns. */
	TArray<uint8> Drops;
	int32 Points = 0;
	bool bIsFull = false;
};
