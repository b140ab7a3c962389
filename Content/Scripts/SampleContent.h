#pragma once

#include "Containers/String.h"
#include "UObject/ObjectGlobals.h"

/** Loads a class of the sample game's content by folder and name, such as "Items" and "Desc_IronPlate". */
template <typename T = UObject>
UClass* LoadSample(const TCHAR* folder, const TCHAR* name)
{
	return LoadClass<T>(nullptr, *FString::Printf(TEXT("/Game/%s/%s.%s_C"), folder, name, name));
}

/** Loads a class by its path, such as "Items/Desc_IronPlate". */
template <typename T = UObject>
UClass* LoadSample(const TCHAR* path)
{
	FString folder, name;
	FString(path).Split(TEXT("/"), &folder, &name);
	return LoadSample<T>(*folder, *name);
}
