#include "Content/ContentLoader.h"
#include "Content/ContentClassBuilder.h"
#include "Content/ContentLoaders.h"
#include "Content/ContentNames.h"
#include "Engine/Blueprint.h"
#include "Engine/BlueprintGeneratedClass.h"
#include "Engine/SCS_Node.h"
#include "Engine/SimpleConstructionScript.h"
#include "Misc/CoreGlobals.h"
#include "Misc/PackageName.h"
#include "Misc/Suggestion.h"
#include "Templates/Casts.h"
#include "UObject/CoreRedirects.h"
#include "UObject/ObjectGlobals.h"
#include "UObject/Package.h"
#include "UObject/Property.h"

TArray<FContentLoader::FLoaded> FContentLoader::Loaded;
TArray<const FContentDeclaration*> FContentLoader::Descending;
int32 FContentLoader::Depth;

namespace
{
	constexpr EObjectFlags ContentFlags = RF_Standalone | RF_WasLoaded;
	constexpr EObjectFlags TemplateFlags = RF_ArchetypeObject | RF_WasLoaded;

	struct FNamedBody
	{
		FTypedScriptBody Body;
		const UStruct* (*Parameters)();
		bool bIsNameTaken = false;
	};

	TMap<FName, FNamedBody>& GetNamedBodies()
	{
		static TMap<FName, FNamedBody>* const bodies = new TMap<FName, FNamedBody>;
		return *bodies;
	}

	/** Finds an inherited function. Does not search the class itself, because its own functions may be incomplete. */
	const UFunction* FindInheritedFunction(const UClass* type, FName name)
	{
		const UFunction* function = type->GetSuperClass()->FindFunctionByName(name);
		for (const FImplementedInterface& implemented : type->GetInterfaces())
		{
			function = function ? function : implemented.Class->FindFunctionByName(name);
		}
		return function;
	}

	/** Returns true if the class derives from the native class with this name. */
	bool IsBelowNative(const UClass* type, const TCHAR* name)
	{
		while (type && !(type->IsNative() && type->GetFName() == name))
		{
			type = type->GetSuperClass();
		}
		return type != nullptr;
	}

	/** Finds a class that content can add as a component. If there is none, reports the reason and returns null. */
	UClass* FindComponentClass(const FContentValue& name, const UClass* owner, FContentErrors& errors)
	{
		UClass* const type = FindContentClass(name, errors);
		if (type && type->HasAnyClassFlags(CLASS_Abstract))
		{
			errors.Add(name, FString::Printf(TEXT("%s is abstract. Use a class that is derived from it"), *type->GetName()));
			return nullptr;
		}
		if (type && IsBelowNative(owner, TEXT("Actor")) && !IsBelowNative(type, TEXT("ActorComponent")))
		{
			errors.Add(name, FString::Printf(TEXT("%s is not a component class"), *type->GetName()));
			return nullptr;
		}
		return type;
	}

	/**
	 * Called for a component that the parent class already has (`known`). Reports an error if the declaration `component` names another
	 * class.
	 */
	void CheckClassOfKnown(const FContentValue& component, const UObject* known, FContentErrors& errors)
	{
		const FContentValue* const name = component.Find(TEXT("class"));
		const UClass* const type = name ? FindContentClass(*name, errors) : nullptr;
		if (type && type != known->GetClass())
		{
			errors.Add(*name,
				FString::Printf(
					TEXT("the parent already has the component %s of the class %s. Leave out \"class\", or choose another name"),
					*component.GetKey(), *known->GetClass()->GetName()));
		}
	}

	void ForEachComponent(const FContentDeclaration& declaration, TFunctionRef<void(const FContentValue&, FName)> visit)
	{
		if (const FContentValue* const components = declaration.Body.Find(TEXT("components")))
		{
			for (const FContentValue& component : components->GetElements())
			{
				visit(component, FName(*component.GetKey()));
			}
		}
	}

	void SetComponentValues(
		const FContentDeclaration& declaration, UObject* object, const FContentValue& values, FContentErrors& errors)
	{
		static const TCHAR* const reserved[] = {TEXT("class"), TEXT("attachTo"), TEXT("socket")};
		ImportContentMembers(object, values, errors, reserved);
		if (const FContentDeclaration::FSetter* const set = declaration.ComponentValues.Find(values.GetKey()))
		{
			(*set)(object);
		}
	}
}

FScriptBodyRegistration::FScriptBodyRegistration(const TCHAR* name, FTypedScriptBody body, const UStruct* (*parameters)())
{
	TMap<FName, FNamedBody>& bodies = GetNamedBodies();
	if (FNamedBody* const known = bodies.Find(name))
	{
		// Two functions were registered under the same name. AddEvent reports this error later, because nothing can be logged yet.
		known->bIsNameTaken = true;
		return;
	}
	bodies.Add(name, {MoveTemp(body), parameters});
}

UPackage* FContentLoader::LoadPackage(FName name)
{
	UPackage* const known = FindPackage(*name.ToString());
	if (known && IsValid(known) && known->IsFullyLoaded())
	{
		return known;
	}
	const FContentDeclaration* const declaration = FContentCatalog::Get().Find(name);
	if (!declaration)
	{
		return known;
	}
	check(IsInGameThread());
	++Depth;
	const int32 index = Link(*declaration);
	UPackage* const package = Loaded[index].Package;
	Fill(index);
	if (--Depth == 0)
	{
		Finish();
	}
	return package;
}

UObject* FContentLoader::LoadReference(const FSoftObjectPath& path)
{
	UObject* const known = path.ResolveObject();
	if (known && IsValid(known))
	{
		return known;
	}
	const FContentDeclaration* const declaration = FContentCatalog::Get().Find(path.GetLongPackageFName());
	if (!declaration || Depth == 0)
	{
		return path.TryLoad();
	}
	const UPackage* const package = FindPackage(*path.GetLongPackageName());
	if (!package || !package->IsFullyLoaded())
	{
		Link(*declaration);
	}
	return path.ResolveObject();
}

FString FContentLoader::ExplainMissing(const FSoftObjectPath& path, bool wantsClass)
{
	const FString name = path.ToString();
	const FContentDeclaration* const declaration = FContentCatalog::Get().Find(path.GetLongPackageFName());
	if (!declaration || declaration->IsClass() != wantsClass)
	{
		return FContentNames::ExplainMissing(name, wantsClass);
	}
	return FString::Printf(
		Descending.Contains(declaration) ? TEXT("%s is derived from itself") : TEXT("%s could not be created"), *name);
}

int32 FContentLoader::Link(const FContentDeclaration& declaration)
{
	UPackage* const package = CreatePackage(*declaration.PackageName.ToString());
	package->SetFlags(RF_WasLoaded);
	package->StoredVersions = declaration.StoredVersions;
	package->bFullyLoaded = true;

	FContentErrors errors(declaration.Source);
	if (const FContentValue* const versions = declaration.Body.Find(TEXT("versions")))
	{
		for (const FContentValue& version : versions->GetElements())
		{
			FGuid key;
			if (FGuid::Parse(version.GetKey(), key))
			{
				package->StoredVersions.Add({key, FCString::Atoi(*version.GetText()), FName()});
			}
			else
			{
				errors.Add(version, FString::Printf(TEXT("\"%s\" is not a GUID"), *version.GetKey()));
			}
		}
	}
	UObject* const asset =
		declaration.IsClass() ? LinkClass(declaration, package, errors) : LinkAsset(declaration, package, errors);
	return Loaded.Add({&declaration, package, asset});
}

UObject* FContentLoader::LinkClass(const FContentDeclaration& declaration, UPackage* package, FContentErrors& errors)
{
	const FContentValue& body = declaration.Body;
	const FContentValue& parentName = *body.Find(TEXT("parent"));
	Descending.Add(&declaration);
	UClass* const parent = FindContentClass(parentName, errors);
	Descending.Pop();
	if (!parent)
	{
		return nullptr;
	}
	if (parent->HasAnyClassFlags(CLASS_Interface))
	{
		errors.Add(parentName, FString::Printf(TEXT("%s is an interface. Move it to \"interfaces\""), *parent->GetName()));
		return nullptr;
	}

	UBlueprintGeneratedClass* const type = NewObject<UBlueprintGeneratedClass>(package, declaration.GetClassName(), ContentFlags);
	type->Declaration = &declaration;
	type->SetSuperStruct(parent);
	if (body.FindText(TEXT("abstract")) == TEXT("true"))
	{
		type->ClassFlags |= CLASS_Abstract;
	}
	if (const FContentValue* const interfaces = body.Find(TEXT("interfaces")))
	{
		for (const FContentValue& name : interfaces->GetElements())
		{
			UClass* const interfaceClass = FindContentClass(name, errors);
			if (interfaceClass && interfaceClass->HasAnyClassFlags(CLASS_Interface))
			{
				type->AddInterface(interfaceClass);
			}
			else if (interfaceClass)
			{
				errors.Add(name, FString::Printf(TEXT("%s is not an interface"), *interfaceClass->GetName()));
			}
		}
	}
	if (const FContentValue* const events = body.Find(TEXT("events")))
	{
		for (const FContentValue& event : events->GetElements())
		{
			AddEvent(type, event, errors);
		}
	}
	for (const FContentDeclaration::FFunction& function : declaration.Functions)
	{
		AddFunction(type, function, body, TEXT("the body"), errors);
	}
	type->Link();
	type->bHasErrors = !errors.IsEmpty();

	UBlueprint* const asset = NewObject<UBlueprint>(package, declaration.AssetName, ContentFlags);
	asset->GeneratedClass = type;
	return type;
}

void FContentLoader::AddEvent(UClass* type, const FContentValue& event, FContentErrors& errors)
{
	const TMap<FName, FNamedBody>& bodies = GetNamedBodies();
	const FNamedBody* const named = bodies.Find(FName(*event.GetText(), FNAME_Find));
	if (!named)
	{
		TArray<FString> names;
		for (const auto& [name, body] : bodies)
		{
			names.Add(name.ToString());
		}
		errors.Add(event,
			FString::Printf(TEXT("there is no script body \"%s\"%s"), *event.GetText(), *SuggestName(event.GetText(), names)));
		return;
	}
	if (named->bIsNameTaken)
	{
		errors.Add(event, FString::Printf(TEXT("several script bodies are called \"%s\". Rename them"), *event.GetText()));
	}
	const FName function(*event.GetKey());
	const UStruct* const parameters = named->Parameters ? named->Parameters() : nullptr;
	const UFunction* const inherited = FindInheritedFunction(type, function);
	if (!inherited && !parameters)
	{
		TArray<FString> names;
		for (TFieldIterator<UFunction> known(type->GetSuperClass()); known; ++known)
		{
			if (known->HasAnyFunctionFlags(FUNC_BlueprintEvent))
			{
				names.Add(known->GetName());
			}
		}
		errors.Add(event, FString::Printf(TEXT("%s has no event \"%s\"%s"), *type->GetSuperClass()->GetName(), *event.GetKey(),
							  *SuggestName(event.GetKey(), names)));
		return;
	}
	if (inherited && !inherited->HasAnyFunctionFlags(FUNC_BlueprintEvent))
	{
		errors.Add(event, FString::Printf(TEXT("%s is not an event, so native code would never call the body"), *event.GetKey()));
		return;
	}
	AddFunction(type, {function, named->Body, parameters}, event, *FString::Printf(TEXT("\"%s\""), *event.GetText()), errors);
}

void FContentLoader::AddFunction(UClass* type, const FContentDeclaration::FFunction& function, const FContentValue& where,
	const TCHAR* bodyName, FContentErrors& errors)
{
	// The C++ body finds its parameters by their position in memory, so they must be exactly those of the function.
	const UFunction* const inherited = FindInheritedFunction(type, function.Name);
	const UStruct* const event = inherited ? inherited : function.Parameters;
	const FScriptBodySignature* const signature = function.Body.Signature;
	const FString difference = signature ? signature->FindDifference(event, *type->GetSuperClass()) : FString();
	if (difference.IsEmpty())
	{
		type->AddScriptFunction(function.Name, function.Body.Run, function.Parameters);
	}
	else
	{
		errors.Add(where, FString::Printf(TEXT("%s does not fit %s: it %s"), bodyName, *function.Name.ToString(), *difference));
	}
}

UObject* FContentLoader::LinkAsset(const FContentDeclaration& declaration, UPackage* package, FContentErrors& errors)
{
	const FContentValue& body = declaration.Body;
	const FContentValue& typeName = *body.Find(TEXT("type"));
	if (const FAssetLoader loader = FindAssetLoader(typeName.GetText()))
	{
		UObject* const asset = loader(package, declaration.AssetName, body, errors);
		if (asset)
		{
			asset->SetFlags(ContentFlags);
		}
		return asset;
	}
	const UClass* const type = FindContentClass(typeName, errors);
	if (!type)
	{
		return nullptr;
	}
	if (type->HasAnyClassFlags(CLASS_Abstract))
	{
		errors.Add(typeName, FString::Printf(TEXT("%s is abstract. Use a class that is derived from it"), *type->GetName()));
		return nullptr;
	}
	if (type->IsChildOf<UField>() || type->IsChildOf<UPackage>() || IsBelowNative(type, TEXT("Actor")) ||
		IsBelowNative(type, TEXT("ActorComponent")))
	{
		errors.Add(
			typeName, FString::Printf(TEXT("a %s is not an asset. To derive a class from it, use \"parent\""), *type->GetName()));
		return nullptr;
	}
	return NewObject<UObject>(package, type, declaration.AssetName, ContentFlags);
}

int32 FContentLoader::FindLoaded(const UObject* asset)
{
	return Loaded.IndexOfByPredicate([asset](const FLoaded& entry) { return entry.Asset == asset; });
}

void FContentLoader::Fill(int32 index)
{
	const FLoaded entry = index != INDEX_NONE ? Loaded[index] : FLoaded{};
	if (entry.bFilled || !entry.Asset)
	{
		return;
	}
	Loaded[index].bFilled = true;
	const FContentDeclaration& declaration = *entry.Declaration;
	if (UBlueprintGeneratedClass* const type = Cast<UBlueprintGeneratedClass>(entry.Asset))
	{
		Fill(FindLoaded(type->GetSuperClass()));
		type->GetDefaultObject();
		FContentErrors errors(declaration.Source);
		FillComponents(declaration, type, errors);
		type->bHasErrors |= !errors.IsEmpty();
	}
	else if (!FindAssetLoader(declaration.Body.FindText(TEXT("type"))))
	{
		FContentErrors errors(declaration.Source);
		ImportContentMembers(entry.Asset, declaration.Body, errors, FContentDeclaration::ReservedWords);
	}
}

void FContentLoader::ApplyDefaults(const FContentDeclaration& declaration, UBlueprintGeneratedClass* type, UObject* defaults)
{
	// While Depth is above 0, referenced content is only created. Its values are set later, in Finish().
	++Depth;
	FContentErrors errors(declaration.Source);
	ImportContentMembers(defaults, declaration.Body, errors, FContentDeclaration::ReservedWords);
	for (const FContentDeclaration::FSetter& set : declaration.Defaults)
	{
		set(defaults);
	}
	// Sets the values of components that the constructor of the native class has created.
	ForEachComponent(declaration,
		[&](const FContentValue& component, FName name)
		{
			if (UObject* const native = defaults->GetDefaultSubobjectByName(name))
			{
				CheckClassOfKnown(component, native, errors);
				SetComponentValues(declaration, native, component, errors);
			}
		});
	type->bHasErrors |= !errors.IsEmpty();
	if (--Depth == 0)
	{
		Finish();
	}
}

void FContentLoader::FillComponents(
	const FContentDeclaration& declaration, UBlueprintGeneratedClass* type, FContentErrors& errors)
{
	const UObject* const defaults = type->GetDefaultObject();
	ForEachComponent(declaration,
		[&](const FContentValue& component, FName name)
		{
			const FName templateName(*(component.GetKey() + USCS_Node::ComponentTemplateNameSuffix));
			const UBlueprintGeneratedClass* owner = nullptr;
			if (defaults->GetDefaultSubobjectByName(name))
			{
				// The values of this component are set by ApplyDefaults.
			}
			else if (const USCS_Node* const inherited = USCS_Node::FindInherited(type, name, owner))
			{
				const UObject* const source = reinterpret_cast<UObject*>(inherited->GetActualComponentTemplate(type));
				CheckClassOfKnown(component, source, errors);
				UObject* const changed = CreateObject({source->GetClass(), type, templateName, TemplateFlags, source});
				type->ChangedTemplates.Add(changed);
				SetComponentValues(declaration, changed, component, errors);
			}
			else if (const FContentValue* const className = component.Find(TEXT("class")))
			{
				if (UClass* const componentClass = FindComponentClass(*className, type, errors))
				{
					UObject* const values = CreateObject({componentClass, type, templateName, TemplateFlags});
					SetComponentValues(declaration, values, component, errors);
					AddNode(type, component, values, errors);
				}
			}
			else
			{
				errors.Add(
					component, FString::Printf(TEXT("no parent has a component \"%s\". To add a new one, give it a \"class\""),
								   *component.GetKey()));
			}
		});
}

void FContentLoader::AddNode(
	UBlueprintGeneratedClass* type, const FContentValue& component, UObject* values, FContentErrors& errors)
{
	if (!type->SimpleConstructionScript)
	{
		type->SimpleConstructionScript =
			NewObject<USimpleConstructionScript>(type, TEXT("SimpleConstructionScript"), RF_WasLoaded);
	}
	USimpleConstructionScript* const script = type->SimpleConstructionScript;
	USCS_Node* const node = NewObject<USCS_Node>(script, FName(*component.GetKey()), RF_WasLoaded);
	node->InternalVariableName = node->GetFName();
	node->ComponentClass = values->GetClass();
	node->ComponentTemplate = values;
	node->AttachToName = FName(*component.FindText(TEXT("socket")));

	const FName attachTo(*component.FindText(TEXT("attachTo")));
	USCS_Node* const parent = attachTo.IsNone() ? nullptr : script->FindSCSNode(attachTo);
	if (!parent && !attachTo.IsNone())
	{
		const UBlueprintGeneratedClass* owner = nullptr;
		node->bIsParentComponentNative = type->GetDefaultObject()->GetDefaultSubobjectByName(attachTo) != nullptr;
		if (node->bIsParentComponentNative || USCS_Node::FindInherited(type, attachTo, owner))
		{
			node->ParentComponentOrVariableName = attachTo;
			node->ParentComponentOwnerClassName = owner ? owner->GetFName() : FName();
		}
		else
		{
			errors.Add(component, FString::Printf(TEXT("there is no component \"%s\" to attach to"), *attachTo.ToString()));
		}
	}
	script->AddNode(node, parent);
}

namespace
{
	/** Calls PostLoad for all objects inside `outer`, the innermost first. */
	void PostLoadInside(const UObject* outer)
	{
		const auto visit = [](UObject* object)
		{
			PostLoadInside(object);
			object->PostLoad();
		};
		ForEachObjectWithOuter(outer, visit, false);
	}
}

void FContentLoader::PostLoad(int32 index)
{
	const FLoaded entry = index != INDEX_NONE ? Loaded[index] : FLoaded{};
	if (entry.bPostLoaded || !entry.Package)
	{
		return;
	}
	Loaded[index].bPostLoaded = true;
	if (const UClass* const type = Cast<UClass>(entry.Asset))
	{
		PostLoad(FindLoaded(type->GetSuperClass()));
	}
	PostLoadInside(entry.Package);
}

void FContentLoader::Finish()
{
	++Depth;
	for (int32 first = 0; first < Loaded.Num();)
	{
		for (int32 index = first; index < Loaded.Num(); ++index)
		{
			Fill(index);
		}
		// Iterates backwards, so that PostLoad usually runs for an asset before the content that refers to it.
		const int32 last = Loaded.Num() - 1;
		for (int32 index = last; index >= first; --index)
		{
			PostLoad(index);
		}
		first = last + 1;
	}
	Loaded.Reset();
	--Depth;
}

void FContentLoader::UnloadPackage(FName name)
{
	UPackage* const package = FindPackage(*name.ToString());
	if (!package)
	{
		return;
	}
	package->bFullyLoaded = false;
	package->MarkAsGarbage();
	ForEachObjectWithOuter(package,
		[](UObject* object)
		{
			object->ClearFlags(RF_Standalone);
			object->MarkAsGarbage();
		});
}

UPackage* LoadPackage(const TCHAR* name)
{
	return FContentLoader::LoadPackage(FName(name));
}

UObject* StaticLoadObject(const UClass* type, UObject* outer, const TCHAR* path, const TCHAR* fileName)
{
	const auto accept = [type](UObject* object) { return IsValid(object) && (!type || object->IsA(type)) ? object : nullptr; };
	if (outer)
	{
		return accept(StaticFindObject(type, outer, path));
	}
	FSoftObjectPath wanted(path);
	if (UObject* const known = wanted.ResolveObject(); known && IsValid(known) && !wanted.GetAssetName().IsEmpty())
	{
		return accept(known);
	}
	const bool isClass = type && type->IsChildOf(UClass::StaticClass());
	const ECoreRedirectFlags kind = isClass ? ECoreRedirectFlags::Type_Class : ECoreRedirectFlags::Type_Object;
	const FCoreRedirectObjectName oldName(wanted.ToString());
	const FCoreRedirectObjectName newName = FCoreRedirects::GetRedirectedName(kind, oldName);
	if (!(newName == oldName))
	{
		wanted.SetPath(newName.ToString());
	}
	if (wanted.IsNull() || !FContentLoader::LoadPackage(wanted.GetLongPackageFName()))
	{
		return nullptr;
	}
	if (wanted.GetAssetName().IsEmpty())
	{
		// If the path names only a package, it refers to the asset with the same name.
		const FString name = FPackageName::GetShortName(wanted.GetLongPackageName());
		wanted = FTopLevelAssetPath(wanted.GetLongPackageFName(), FName(*name));
	}
	return accept(wanted.ResolveObject());
}

UClass* StaticLoadClass(const UClass* base, UObject* outer, const TCHAR* path)
{
	UClass* const type = static_cast<UClass*>(StaticLoadObject(UClass::StaticClass(), outer, path));
	return type && (!base || type->IsChildOf(base)) ? type : nullptr;
}
