#pragma once

#include "Containers/ArrayView.h"
#include "Containers/String.h"

/** ", did you mean X?" for the name that is spelt most like the word, else nothing. For messages about what people typed. */
ENGINE_API FString SuggestName(FStringView word, TConstArrayView<FString> names);
