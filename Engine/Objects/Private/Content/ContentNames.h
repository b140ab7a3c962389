#pragma once

#include "UObject/SoftObjectPath.h"

/** Resolves names as content authors write them: "QPItemDescriptor", "Desc_IronPlate", or a full path. */
struct FContentNames
{
	/**
	 * Returns the path for a text. A name without a "/" stands for the only content of that name, otherwise for a native class.
	 * "_C" may be left out in names of content classes. If there is no such path, `problem` contains the reason. Full paths are
	 * not checked.
	 */
	static FSoftObjectPath Resolve(const FString& text, bool wantsClass, FString& problem);

	/** Returns the reason why a name or path from a content file leads to nothing of that kind. */
	static FString ExplainMissing(const FString& text, bool wantsClass);

	/** Finds a native class by its name without a package. Returns null if there is none. */
	static UClass* FindNativeClass(FName name);
};
