#include "Engine/BlueprintGeneratedClass.h"
#include "Content/ContentLoader.h"
#include "Engine/SCS_Node.h"
#include "Engine/SimpleConstructionScript.h"
#include "Templates/Casts.h"
#include "UObject/Property.h"

const TCHAR* const USCS_Node::ComponentTemplateNameSuffix = TEXT("_GEN_VARIABLE");

namespace
{
	// UActorComponent is defined in a folder that depends on this one, so no normal cast is possible. The address is the same, because
	// UObject is its first base class.
	UActorComponent* AsComponent(UObject* object)
	{
		return reinterpret_cast<UActorComponent*>(object);
	}
}

bool UBlueprintGeneratedClass::GetGeneratedClassesHierarchy(
	const UClass* type, TArray<const UBlueprintGeneratedClass*>& outHierarchy)
{
	outHierarchy.Reset();
	bool isSound = true;
	while (const UBlueprintGeneratedClass* const generated = Cast<UBlueprintGeneratedClass>(type))
	{
		outHierarchy.Add(generated);
		isSound &= !generated->bHasErrors;
		type = generated->GetSuperClass();
	}
	return isSound;
}

UActorComponent* UBlueprintGeneratedClass::FindChangedTemplate(FName variableName) const
{
	for (UObject* const changed : ChangedTemplates)
	{
		FString name = changed->GetName();
		name.RemoveFromEnd(USCS_Node::ComponentTemplateNameSuffix);
		if (FName(*name, FNAME_Find) == variableName)
		{
			return AsComponent(changed);
		}
	}
	return nullptr;
}

void UBlueprintGeneratedClass::ApplyOwnDefaults(UObject* defaults)
{
	if (const FContentDeclaration* const declaration = Declaration)
	{
		// Sets the pointer to null, because the declaration may be removed before the class is destroyed.
		Declaration = nullptr;
		FContentLoader::ApplyDefaults(*declaration, this, defaults);
	}
}

USCS_Node* USimpleConstructionScript::FindSCSNode(FName variableName) const
{
	const TObjectPtr<USCS_Node>* const found =
		AllNodes.FindByPredicate([variableName](const USCS_Node* node) { return node->GetVariableName() == variableName; });
	return found ? found->Get() : nullptr;
}

void USimpleConstructionScript::AddNode(USCS_Node* node, USCS_Node* parent)
{
	AllNodes.Add(node);
	(parent ? parent->ChildNodes : RootNodes).Add(node);
}

const USCS_Node* USCS_Node::FindInherited(
	const UBlueprintGeneratedClass* type, FName variableName, const UBlueprintGeneratedClass*& outOwner)
{
	while ((type = Cast<UBlueprintGeneratedClass>(type->GetSuperClass())))
	{
		const USimpleConstructionScript* const script = type->SimpleConstructionScript;
		if (const USCS_Node* const node = script ? script->FindSCSNode(variableName) : nullptr)
		{
			outOwner = type;
			return node;
		}
	}
	return nullptr;
}

UActorComponent* USCS_Node::GetActualComponentTemplate(const UBlueprintGeneratedClass* actualClass) const
{
	const UObject* const owner = GetOuter()->GetOuter();
	for (; actualClass && actualClass != owner; actualClass = Cast<UBlueprintGeneratedClass>(actualClass->GetSuperClass()))
	{
		if (UActorComponent* const changed = actualClass->FindChangedTemplate(InternalVariableName))
		{
			return changed;
		}
	}
	return AsComponent(ComponentTemplate);
}

const FObjectProperty* USCS_Node::GetNativeMember() const
{
	if (!bKnowsNativeMember)
	{
		// The result is cached. It cannot change, because only C++ classes declare native members.
		NativeMember = FindFProperty<FObjectProperty>(GetTypedOuter<UClass>(), InternalVariableName);
		bKnowsNativeMember = true;
	}
	return NativeMember;
}

bool USCS_Node::IsEditorOnly() const
{
	return ComponentTemplate && ComponentTemplate->IsEditorOnly();
}
