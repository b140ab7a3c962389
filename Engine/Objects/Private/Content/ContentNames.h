#pragma once

#include "UObject/SoftObjectPath.h"

/** Finds the objects to which names in content files refer. Examples are "QPItemDescriptor", "Desc_IronPlate", or a full path. */
struct FContentNames
{
	/**
	 * Returns the path to which a text refers. A text without "/" is the name of content. If there is no such content, the text is the name
	 * of a native class. "_C" can be left out in names of content classes.
	 *
	 * If there is no match, or more than one, `problem` contains the reason. Full paths are not checked.
	 */
	static FSoftObjectPath Resolve(const FString& text, bool wantsClass, FString& problem);

	/** Returns the reason why a name or path in a content file refers to no class or object. */
	static FString ExplainMissing(const FString& text, bool wantsClass);

	/** Finds a native class by its name without a package. Returns null if there is none. */
	static UClass* FindNativeClass(FName name);
};
