#pragma once

#include "Buildables/QPBuildable.h"
#include "Math/RandomStream.h"
#include "SamplePackingGame.generated.h"

/** A box to pack. The crates come in the same order for everybody. */
USTRUCT()
struct FSamplePackingBox
{
	GENERATED_BODY()

	UPROPERTY(EditDefaultsOnly)
	FString Name;
	/** At most 16. */
	UPROPERTY(EditDefaultsOnly)
	int32 Width = 6;
	UPROPERTY(EditDefaultsOnly)
	int32 Height = 10;
	/** Another number has the crates come in another order. */
	UPROPERTY(EditDefaultsOnly)
	int32 Order = 0;
};

/** The little game of the base centre: crates are to fill a box without gaps. */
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
 * One person's try at a box. Each crate hangs over it until it is dropped, and a row without a gap is taken away.
 *
 * The drops alone say how it went: with them, the server plays it again before it believes a result.
 */
class SAMPLESCRIPTS_API FPackingRound
{
public:
	static constexpr int32 MostCrates = 60;

	explicit FPackingRound(const FSamplePackingBox& box);
	/** Plays what somebody else has played. */
	FPackingRound(const FSamplePackingBox& box, const TArray<uint8>& drops);

	void Move(int32 columns);
	void Turn();
	void Drop();

	/** The box is full, or there are no more crates. */
	bool IsOver() const { return bIsFull || Drops.Num() == MostCrates; }
	int32 GetPoints() const { return Points; }
	const TArray<uint8>& GetDrops() const { return Drops; }
	/** The crate, the box below, and where the crate would come to rest. */
	FString Draw() const;

private:
	/** Each counts from its own left end, and from its bottom. */
	TArray<FIntPoint> GetCrate() const;
	int32 FindRest() const;
	void TakeCrate();

	const FSamplePackingBox Box;
	const FRandomStream Kinds;
	/** From the bottom, with a bit for each column. */
	TArray<uint32> Rows;
	int32 Kind = 0;
	int32 Turns = 0;
	int32 Column = 0;
	/** For each crate its column, and how often it was turned. */
	TArray<uint8> Drops;
	int32 Points = 0;
	bool bIsFull = false;
};
