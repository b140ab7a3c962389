#pragma once

#include "Content/ContentCatalog.h"
#include "UObject/SoftObjectPath.h"

class UBlueprintGeneratedClass;
class UPackage;

/**
 * Brings declared content into memory. Game thread.
 *
 * A class is linked first and gets its values later, and so does an asset: two that refer to each other find each other that way.
 * What is loaded stays until it is unloaded.
 */
class FContentLoader
{
public:
	/** Null when nobody declares the package. Its content is complete, except for parts that wait for the load around this one. */
	static UPackage* LoadPackage(FName name);
	/** The same for a reference that is being read: its values may come later. */
	static UObject* LoadReference(const FSoftObjectPath& path);
	static void UnloadPackage(FName name);
	/** Why a path leads to nothing, or to nothing of that kind. */
	static FString ExplainMissing(const FSoftObjectPath& path, bool wantsClass);

	static void ApplyDefaults(const FContentDeclaration& declaration, UBlueprintGeneratedClass* type, UObject* defaults);

private:
	struct FLoaded
	{
		const FContentDeclaration* Declaration = nullptr;
		UPackage* Package = nullptr;
		UObject* Asset = nullptr;
		bool bFilled = false;
		bool bPostLoaded = false;
	};

	static int32 Link(const FContentDeclaration& declaration);
	static UObject* LinkClass(const FContentDeclaration& declaration, UPackage* package, FContentErrors& errors);
	static void AddEvent(UClass* type, const FContentValue& event, FContentErrors& errors);
	/** Gives a class that is not linked yet a function, unless the body suits it not: then that is told. */
	static void AddFunction(UClass* type, const FContentDeclaration::FFunction& function, const FContentValue& where,
		const TCHAR* bodyName, FContentErrors& errors);
	static UObject* LinkAsset(const FContentDeclaration& declaration, UPackage* package, FContentErrors& errors);
	/** INDEX_NONE for what was loaded long ago, or never. */
	static int32 FindLoaded(const UObject* asset);
	/** Parents first. */
	static void Fill(int32 index);
	static void FillComponents(const FContentDeclaration& declaration, UBlueprintGeneratedClass* type, FContentErrors& errors);
	static void AddNode(UBlueprintGeneratedClass* type, const FContentValue& component, UObject* values, FContentErrors& errors);
	/** Parents first. */
	static void PostLoad(int32 index);
	static void Finish();

	/** What the load that is under way has touched, in order. Empty between loads. */
	static TArray<FLoaded> Loaded;
	/** Classes whose parents are being looked for. */
	static TArray<const FContentDeclaration*> Descending;
	static int32 Depth;
};
