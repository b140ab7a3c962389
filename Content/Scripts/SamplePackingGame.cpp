#include "SamplePackingGame.h"

static constexpr int32 MostColumns = 16;
static constexpr int32 AllTurns = 4;

FPackingRound::FPackingRound(const FSamplePackingBox& box) : Box(box), Kinds(box.Order)
{
	Rows.SetNumZeroed(Box.Height);
	TakeCrate();
}

FPackingRound::FPackingRound(const FSamplePackingBox& box, const TArray<uint8>& drops) : FPackingRound(box)
{
	for (const uint8 drop : drops)
	{
		Turns = drop / MostColumns % AllTurns;
		Column = drop % MostColumns;
		Move(0);
		Drop();
	}
}

TArray<FIntPoint> FPackingRound::GetCrate() const
{
	static const TArray<FIntPoint> crates[] = {
		{{0, 0}, {1, 0}, {2, 0}, {3, 0}},
		{{0, 0}, {1, 0}, {0, 1}, {1, 1}},
		{{0, 0}, {1, 0}, {2, 0}, {1, 1}},
		{{0, 0}, {1, 0}, {2, 0}, {2, 1}},
		{{0, 0}, {1, 0}, {2, 0}, {0, 1}},
		{{0, 0}, {1, 0}, {1, 1}, {2, 1}},
		{{1, 0}, {2, 0}, {0, 1}, {1, 1}},
	};
	TArray<FIntPoint> crate = crates[Kind];
	for (int32 turn = 0; turn < Turns; ++turn)
	{
		int32 lowest = 0;
		for (FIntPoint& part : crate)
		{
			part = {part.Y, -part.X};
			lowest = FMath::Min(lowest, part.Y);
		}
		for (FIntPoint& part : crate)
		{
			part.Y -= lowest;
		}
	}
	return crate;
}

void FPackingRound::TakeCrate()
{
	Kind = Kinds.RandRange(0, 6);
	Turns = 0;
	Column = Box.Width / 2 - 1;
	Move(0);
}

void FPackingRound::Move(int32 columns)
{
	int32 right = 0;
	for (const FIntPoint& part : GetCrate())
	{
		right = FMath::Max(right, part.X);
	}
	Column = FMath::Clamp(Column + columns, 0, Box.Width - 1 - right);
}

void FPackingRound::Turn()
{
	Turns = (Turns + 1) % AllTurns;
	Move(0);
}

int32 FPackingRound::FindRest() const
{
	const TArray<FIntPoint> crate = GetCrate();
	const auto isFree = [&](int32 bottom)
	{
		return !crate.ContainsByPredicate(
			[&](const FIntPoint& part)
			{
				const int32 row = bottom + part.Y;
				return row < 0 || (row < Box.Height && (Rows[row] >> (Column + part.X) & 1u));
			});
	};
	int32 bottom = Box.Height;
	while (isFree(bottom - 1))
	{
		--bottom;
	}
	return bottom;
}

void FPackingRound::Drop()
{
	if (IsOver())
	{
		return;
	}
	Drops.Add(uint8(Turns * MostColumns + Column));
	const int32 bottom = FindRest();
	for (const FIntPoint& part : GetCrate())
	{
		const int32 row = bottom + part.Y;
		bIsFull |= row >= Box.Height;
		if (row < Box.Height)
		{
			Rows[row] |= 1u << (Column + part.X);
		}
	}
	const int32 numFull = bIsFull ? 0 : Rows.RemoveAll([this](uint32 row) { return row == (1u << Box.Width) - 1; });
	Rows.SetNumZeroed(Box.Height);
	// Clearing several rows together gives more points than clearing them one by one.
	Points += numFull * numFull * 10;
	TakeCrate();
}

FString FPackingRound::Draw() const
{
	const TArray<FIntPoint> crate = GetCrate();
	const int32 bottom = FindRest();
	const auto draw = [&](int32 row, int32 crateRow, TCHAR part)
	{
		FString line;
		for (int32 column = 0; column < Box.Width; ++column)
		{
			const bool isCrate = crate.Contains(FIntPoint(column - Column, crateRow));
			const bool isFilled = row < Box.Height && (Rows[row] >> column & 1u);
			line.AppendChar(isCrate ? part : isFilled ? '#' : row < Box.Height ? '.' : ' ');
		}
		return line;
	};
	TArray<FString> lines;
	for (int32 row = IsOver() ? -1 : 3; row >= 0; --row)
	{
		lines.Add(TEXT(" ") + draw(Box.Height, row, '#'));
	}
	for (int32 row = Box.Height - 1; row >= 0; --row)
	{
		lines.Add(TEXT("|") + draw(row, IsOver() ? -1 : row - bottom, '+') + TEXT("|"));
	}
	return FString::Join(lines, TEXT("\n"));
}
