#pragma once

#include "Containers/ArrayView.h"
#include "Containers/String.h"

/** Returns ", did you mean X?" with the name that is most similar to the word, or an empty string. For messages about typing errors. */
ENGINE_API FString SuggestName(FStringView word, TConstArrayView<FString> names);
