#include "Content/ContentClassBuilder.h"
#include "Content/ContentLoader.h"
#include "Misc/PackageName.h"
#include "UObject/ObjectGlobals.h"

using EKind = FContentValue::EKind;

namespace
{
	FContentValue& FindOrAdd(FContentValue& object, const TCHAR* key, EKind kind)
	{
		const FContentValue* const known = object.Find(key);
		return known ? const_cast<FContentValue&>(*known) : object.Add(FContentValue(kind), key);
	}

	FContentValue MakeString(const TCHAR* text)
	{
		return FContentValue(EKind::String, text);
	}
}

FContentClassBuilder::FContentClassBuilder(const TCHAR* packageName, const UClass* parent)
	: FContentClassBuilder(packageName, *parent->GetPathName())
{
}

FContentClassBuilder::FContentClassBuilder(const TCHAR* packageName, const TCHAR* parentPath)
	: Declaration(MakeUnique<FContentDeclaration>())
{
	Declaration->PackageName = FName(packageName);
	Declaration->AssetName = FName(*FPackageName::GetShortName(packageName));
	Declaration->Source = packageName;
	Declaration->Body = FContentValue(EKind::Object);
	Declaration->Body.Add(MakeString(parentPath), TEXT("parent"));
}

FContentClassBuilder::~FContentClassBuilder() = default;

FContentClassBuilder& FContentClassBuilder::Abstract()
{
	Declaration->Body.Add(FContentValue(EKind::Bool, TEXT("true")), TEXT("abstract"));
	return *this;
}

FContentClassBuilder& FContentClassBuilder::Implements(const UClass* interfaceClass)
{
	FindOrAdd(Declaration->Body, TEXT("interfaces"), EKind::Array).Add(MakeString(*interfaceClass->GetPathName()));
	return *this;
}

FContentClassBuilder& FContentClassBuilder::Value(const TCHAR* property, const TCHAR* text)
{
	Declaration->Body.Add(MakeString(text), property);
	return *this;
}

FContentClassBuilder& FContentClassBuilder::AddSetter(FSetter set)
{
	Declaration->Defaults.Add(MoveTemp(set));
	return *this;
}

FContentClassBuilder& FContentClassBuilder::AddFunction(const TCHAR* function, FTypedScriptBody body, const UStruct* parameters)
{
	Declaration->Functions.Add({FName(function), MoveTemp(body), parameters});
	return *this;
}

FContentClassBuilder& FContentClassBuilder::AddComponent(
	const TCHAR* name, const UClass* type, FSetter set, const TCHAR* attachTo, const TCHAR* socket)
{
	FContentValue& component =
		FindOrAdd(Declaration->Body, TEXT("components"), EKind::Object).Add(FContentValue(EKind::Object), name);
	component.Add(MakeString(*type->GetPathName()), TEXT("class"));
	if (attachTo)
	{
		component.Add(MakeString(attachTo), TEXT("attachTo"));
	}
	if (socket)
	{
		component.Add(MakeString(socket), TEXT("socket"));
	}
	Declaration->ComponentValues.Add(name, MoveTemp(set));
	return *this;
}

FContentClassBuilder& FContentClassBuilder::Tag(const TCHAR* name, const TCHAR* value)
{
	FindOrAdd(Declaration->Body, TEXT("tags"), EKind::Object).Add(MakeString(value), name);
	return *this;
}

FString FContentClassBuilder::Declare()
{
	const FTopLevelAssetPath path(Declaration->PackageName, Declaration->GetClassName());
	FContentCatalog::Get().Add(MoveTemp(Declaration));
	return path.ToString();
}

UClass* FContentClassBuilder::Load()
{
	return StaticLoadClass(nullptr, nullptr, *Declare());
}

void UnloadContent(const TCHAR* packageName)
{
	const FName name(packageName);
	FContentLoader::UnloadPackage(name);
	const FContentDeclaration* const declaration = FContentCatalog::Get().Find(name);
	if (declaration && !declaration->bFromFile)
	{
		FContentCatalog::Get().Remove(name);
	}
}
