#include "Misc/Suggestion.h"

#include "Math/MathUtility.h"
#include "Misc/Char.h"

namespace
{
	/** Returns the number of letters that have to be added, removed or changed to turn one word into the other. Ignores case. */
	int32 GetDistance(FStringView a, FStringView b)
	{
		TArray<int32> row;
		for (int32 column = 0; column <= b.Len(); ++column)
		{
			row.Add(column);
		}
		for (int32 line = 1; line <= a.Len(); ++line)
		{
			int32 diagonal = row[0];
			row[0] = line;
			for (int32 column = 1; column <= b.Len(); ++column)
			{
				const int32 change = diagonal + (FChar::ToLower(a[line - 1]) != FChar::ToLower(b[column - 1]));
				diagonal = row[column];
				row[column] = FMath::Min3(row[column] + 1, row[column - 1] + 1, change);
			}
		}
		return row.Last();
	}
}

FString SuggestName(FStringView word, TConstArrayView<FString> names)
{
	int32 best = 2 + word.Len() / 3;
	const FString* nearest = nullptr;
	for (const FString& name : names)
	{
		// The distance cannot be smaller than the difference in length, so names with a very different length are skipped.
		if (FMath::Abs(name.Len() - word.Len()) < best)
		{
			const int32 distance = GetDistance(word, name);
			nearest = distance < best ? &name : nearest;
			best = FMath::Min(best, distance);
		}
	}
	return nearest ? FString::Printf(TEXT(", did you mean %s?"), **nearest) : FString();
}
