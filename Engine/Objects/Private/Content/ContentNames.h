#pragma once

#include "UObject/SoftObjectPath.h"

/** Resolves names as content authors write them: "QPItemDescriptor", "Desc_IronPlate", or a full path. */
struct FContentNames
{
	/**
	 * Returns the path for a text. A name without a "/" stands for the content with this name, or for a native class if there is no such
	 * content. "_C" may be left out in names of content classes. If there is no match, or more than one, `problem` contains the reason.
	 * Full paths are not checked.
	 */
	static FSoftObjectPath Resolve(const FString& text, bool wantsClass, FString& problem);

	/** Returns the reason why a name or path from a content file leads to nothing of that kind. */
	static FString ExplainMissing(const FString& text, bool wantsClass);

	/** Finds a native class by its name without a package. Returns null if there is none. */
	static UClass* FindNativeClass(FName name);
};
