#include "AssetRegistry/AssetRegistryModule.h"
#include "Content/ContentCatalog.h"
#include "Content/ContentLoaders.h"
#include "Content/ContentNames.h"
#include "Engine/Blueprint.h"
#include "Engine/BlueprintGeneratedClass.h"
#include "HAL/Memory.h"
#include "Misc/PackageName.h"
#include "Templates/Casts.h"
#include "UObject/ObjectGlobals.h"
#include "UObject/Package.h"
#include "UObject/Property.h"

static FStaticallyLinkedModuleRegistrant<FAssetRegistryModule> AssetRegistryModule(TEXT("AssetRegistry"));

namespace
{
	/** Returns the parent of a declared class, or the class of a declared object. Empty if it is unknown. */
	FTopLevelAssetPath GetBasePath(const FContentDeclaration& declaration)
	{
		FString problem;
		const FString name = declaration.Body.FindText(declaration.IsClass() ? TEXT("parent") : TEXT("type"));
		const FString special = declaration.IsClass() ? FString() : FindAssetLoaderClass(name);
		return special.IsEmpty() ? FContentNames::Resolve(name, true, problem).GetAssetPath()
								 : FSoftObjectPath(special).GetAssetPath();
	}

	const FContentDeclaration* FindClassDeclaration(const FTopLevelAssetPath& classPath)
	{
		const FContentDeclaration* const declaration = FContentCatalog::Get().Find(classPath.GetPackageName());
		return declaration && declaration->IsClass() ? declaration : nullptr;
	}

	/**
	 * Calls `visit(path, declaration)` for the class and its parents, until it returns false. Ends with the nearest native class, whose
	 * declaration is null.
	 */
	template <typename Function>
	void ForEachParent(FTopLevelAssetPath path, Function&& visit)
	{
		// Limits the number of parents, because content may by mistake declare a class that is its own ancestor.
		for (int32 left = 100; left > 0; --left)
		{
			const FContentDeclaration* const declaration = FindClassDeclaration(path);
			if (!visit(path, declaration) || !declaration)
			{
				return;
			}
			path = GetBasePath(*declaration);
		}
	}

	UClass* FindNativeParent(const FTopLevelAssetPath& path)
	{
		UClass* native = nullptr;
		ForEachParent(path,
			[&native](const FTopLevelAssetPath& parent, const FContentDeclaration* declaration)
			{
				native = declaration ? nullptr : FSoftClassPath(parent.ToString()).ResolveClass();
				return true;
			});
		return native;
	}

	bool IsClassBelow(const FTopLevelAssetPath& path, const FTopLevelAssetPath& base)
	{
		bool found = false;
		ForEachParent(path,
			[&](const FTopLevelAssetPath& parent, const FContentDeclaration* declaration)
			{
				found |= parent == base;
				if (!declaration && !found)
				{
					const UClass* const native = FSoftClassPath(parent.ToString()).ResolveClass();
					const UClass* const wanted = FSoftClassPath(base.ToString()).ResolveClass();
					found = native && wanted && native->IsChildOf(wanted);
				}
				return !found;
			});
		return found;
	}

	FString MakeExportText(const FTopLevelAssetPath& path)
	{
		return path.IsNull() ? FString(TEXT("None")) : FString::Printf(TEXT("Class'%s'"), *path.ToString());
	}

	/** Adds the members marked AssetRegistrySearchable, with the values that the class will have after loading. */
	void AddSearchableTags(const FContentDeclaration& declaration, FAssetData& data)
	{
		const FTopLevelAssetPath first = declaration.IsClass()
											 ? FTopLevelAssetPath(declaration.PackageName, declaration.GetClassName())
											 : GetBasePath(declaration);
		const UClass* const native = FindNativeParent(first);
		if (!native)
		{
			return;
		}
		for (TFieldIterator<FProperty> property(native); property; ++property)
		{
			if (!property->HasAnyPropertyFlags(CPF_AssetRegistrySearchable))
			{
				continue;
			}
			const FString name = property->GetAuthoredName();
			const FContentDeclaration* source = &declaration;
			const FContentValue* value = declaration.Body.Find(*name);
			ForEachParent(first,
				[&](const FTopLevelAssetPath&, const FContentDeclaration* parent)
				{
					if (!value && parent)
					{
						source = parent;
						value = parent->Body.Find(*name);
					}
					return !value;
				});

			void* const memory = FMemory::Malloc(property->ElementSize, property->GetMinAlignment());
			property->InitializeValue(memory);
			property->CopySingleValue(memory, property->ContainerPtrToValuePtr<void>(native->GetDefaultObject()));
			if (value)
			{
				FContentErrors errors(source->Source);
				ImportContentValue(*property, memory, GetTransientPackage(), *value, errors);
			}
			FString text;
			property->ExportTextItem(text, memory, nullptr, nullptr, PPF_None);
			data.TagsAndValues.Add(property->GetFName(), MoveTemp(text));
			property->DestroyValue(memory);
			FMemory::Free(memory);
		}
	}

	FAssetData Describe(const FContentDeclaration& declaration)
	{
		FAssetData data;
		data.PackageName = declaration.PackageName;
		data.PackagePath = FName(*FPackageName::GetLongPackagePath(declaration.PackageName.ToString()));
		data.AssetName = declaration.AssetName;
		const FTopLevelAssetPath base = GetBasePath(declaration);
		if (declaration.IsClass())
		{
			data.AssetClassPath = UBlueprint::StaticClass()->GetClassPathName();
			const UClass* const native = FindNativeParent(base);
			data.TagsAndValues.Add(TEXT("GeneratedClass"), MakeExportText({declaration.PackageName, declaration.GetClassName()}));
			data.TagsAndValues.Add(TEXT("ParentClass"), MakeExportText(base));
			data.TagsAndValues.Add(
				TEXT("NativeParentClass"), MakeExportText(native ? native->GetClassPathName() : FTopLevelAssetPath()));
		}
		else
		{
			data.AssetClassPath = base;
		}
		AddSearchableTags(declaration, data);
		if (const FContentValue* const tags = declaration.Body.Find(TEXT("tags")))
		{
			for (const FContentValue& tag : tags->GetElements())
			{
				data.TagsAndValues.Add(FName(*tag.GetKey()), tag.GetText());
			}
		}
		return data;
	}
}

IAssetRegistry::IAssetRegistry()
{
	FContentCatalog& catalog = FContentCatalog::Get();
	const auto pass = [](FAssetEvent& event)
	{
		return [&event](const FContentDeclaration& declaration)
		{
			if (event.IsBound())
			{
				event.Broadcast(Describe(declaration));
			}
		};
	};
	catalog.OnAdded.AddLambda(pass(AssetAdded));
	catalog.OnRemoved.AddLambda(pass(AssetRemoved));
}

IAssetRegistry* IAssetRegistry::Get()
{
	static IAssetRegistry* const registry = new IAssetRegistry;
	return registry;
}

bool IAssetRegistry::GetAssetsByClass(FTopLevelAssetPath classPath, TArray<FAssetData>& out, bool searchSubClasses) const
{
	const int32 before = out.Num();
	for (const TUniquePtr<FContentDeclaration>& declaration : FContentCatalog::Get().GetAll())
	{
		const FTopLevelAssetPath type =
			declaration->IsClass() ? UBlueprint::StaticClass()->GetClassPathName() : GetBasePath(*declaration);
		if (type == classPath || (searchSubClasses && IsClassBelow(type, classPath)))
		{
			out.Add(Describe(*declaration));
		}
	}
	return out.Num() > before;
}

bool IAssetRegistry::GetAssetsByPackageName(FName packageName, TArray<FAssetData>& out) const
{
	const FContentDeclaration* const declaration = FContentCatalog::Get().Find(packageName);
	if (declaration)
	{
		out.Add(Describe(*declaration));
	}
	return declaration != nullptr;
}

bool IAssetRegistry::GetAssetsByPath(FName folder, TArray<FAssetData>& out) const
{
	const int32 before = out.Num();
	const FString root = folder.ToString() / TEXT("");
	for (const TUniquePtr<FContentDeclaration>& declaration : FContentCatalog::Get().GetAll())
	{
		if (declaration->PackageName.ToString().StartsWith(root))
		{
			out.Add(Describe(*declaration));
		}
	}
	return out.Num() > before;
}

FAssetData IAssetRegistry::GetAssetByObjectPath(const FSoftObjectPath& path) const
{
	const FContentDeclaration* const declaration = FContentCatalog::Get().Find(path.GetLongPackageFName());
	const bool found = declaration && declaration->AssetName == path.GetAssetPath().GetAssetName();
	return found ? Describe(*declaration) : FAssetData();
}

bool IAssetRegistry::GetAssetsBelow(const FTopLevelAssetPath& classPath, TArray<FAssetData>& out) const
{
	const int32 before = out.Num();
	for (const TUniquePtr<FContentDeclaration>& declaration : FContentCatalog::Get().GetAll())
	{
		if (IsClassBelow(GetBasePath(*declaration), classPath))
		{
			out.Add(Describe(*declaration));
		}
	}
	return out.Num() > before;
}

void IAssetRegistry::GetDerivedClassNames(const TArray<FTopLevelAssetPath>& bases, TSet<FTopLevelAssetPath>& outDerived) const
{
	for (const FTopLevelAssetPath& base : bases)
	{
		if (const UClass* const loaded = FSoftClassPath(base.ToString()).ResolveClass())
		{
			TArray<UClass*> classes;
			GetDerivedClasses(loaded, classes);
			for (const UClass* const type : classes)
			{
				if (type->IsNative())
				{
					outDerived.Add(type->GetClassPathName());
				}
			}
		}
	}
	for (const TUniquePtr<FContentDeclaration>& declaration : FContentCatalog::Get().GetAll())
	{
		if (!declaration->IsClass())
		{
			continue;
		}
		const FTopLevelAssetPath path(declaration->PackageName, declaration->GetClassName());
		const auto isBelow = [&path](const FTopLevelAssetPath& base) { return path != base && IsClassBelow(path, base); };
		if (bases.ContainsByPredicate(isBelow))
		{
			outDerived.Add(path);
		}
	}
}

void IAssetRegistry::WaitForCompletion()
{
	FContentCatalog::Get().GetAll();
}

void IAssetRegistry::ReadFoldersAgain()
{
	FContentCatalog::Get().Rescan();
}

FString FAssetData::GetFullName() const
{
	return AssetClassPath.ToString() + TEXT(" ") + GetSoftObjectPath().ToString();
}

UObject* FAssetData::GetAsset() const
{
	return IsValid() ? GetSoftObjectPath().TryLoad() : nullptr;
}

UClass* FAssetData::GetClass() const
{
	return FSoftClassPath(AssetClassPath.ToString()).ResolveClass();
}

FPrimaryAssetId FAssetData::GetPrimaryAssetId() const
{
	// The type of the id comes from the native class's default object, the name from this asset.
	FString generated;
	const bool isClass = GetTagValue(TEXT("GeneratedClass"), generated);
	const UClass* const native = FindNativeParent(isClass ? FSoftObjectPath(generated).GetAssetPath() : AssetClassPath);
	const FPrimaryAssetId id = native ? native->GetDefaultObject()->GetPrimaryAssetId() : FPrimaryAssetId();
	return id.PrimaryAssetType.IsValid() ? FPrimaryAssetId(id.PrimaryAssetType, AssetName) : FPrimaryAssetId();
}

bool FAssetData::GetTagValue(FName tag, FString& outValue) const
{
	const FString* const value = TagsAndValues.Find(tag);
	if (value)
	{
		outValue = *value;
	}
	return value != nullptr;
}

bool FAssetData::GetTagValue(FName tag, FName& outValue) const
{
	const FString* const value = TagsAndValues.Find(tag);
	if (value)
	{
		outValue = FName(**value);
	}
	return value != nullptr;
}

bool FAssetData::GetTagValue(FName tag, int32& outValue) const
{
	const FString* const value = TagsAndValues.Find(tag);
	if (value)
	{
		outValue = FCString::Atoi(**value);
	}
	return value != nullptr;
}
