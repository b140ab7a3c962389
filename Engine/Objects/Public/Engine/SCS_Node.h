#pragma once

#include "UObject/Object.h"
#include "UObject/ObjectPtr.h"
#include "SCS_Node.generated.h"

class FObjectProperty;
class UActorComponent;
class UBlueprintGeneratedClass;

/** Component that a content class adds: its class, its attachment and its values. */
UCLASS(Within = SimpleConstructionScript)
class ENGINE_API USCS_Node : public UObject
{
	GENERATED_BODY()
public:
	UPROPERTY()
	TObjectPtr<UClass> ComponentClass;
	UPROPERTY()
	TArray<TObjectPtr<USCS_Node>> ChildNodes;

	/** Socket or bone of the parent. */
	UPROPERTY()
	FName AttachToName;
	/** For root nodes: component of a parent class to which this one is attached. None for the root component. */
	UPROPERTY()
	FName ParentComponentOrVariableName;
	/** Name of the class that adds the parent component, if that is a content class. */
	UPROPERTY()
	FName ParentComponentOwnerClassName;
	UPROPERTY()
	bool bIsParentComponentNative = false;

	/** Returns the name of the component in each actor. */
	FName GetVariableName() const { return InternalVariableName; }
	/** Returns the native member that points to the component, which has the same name. Null if there is none. Game thread only. */
	const FObjectProperty* GetNativeMember() const;
	const TArray<TObjectPtr<USCS_Node>>& GetChildNodes() const { return ChildNodes; }

	/** Finds the node of a variable in the parents of a class, and the class that owns it. Returns null if there is none. */
	static const USCS_Node* FindInherited(
		const UBlueprintGeneratedClass* type, FName variableName, const UBlueprintGeneratedClass*& outOwner);

	/** Returns the values for actors of a class: those of the most derived class that changed them. */
	UActorComponent* GetActualComponentTemplate(const UBlueprintGeneratedClass* actualClass) const;

	bool IsEditorOnly() const override;

	/** Suffix that turns the name of a variable into the name of its template. */
	static const TCHAR* const ComponentTemplateNameSuffix;

private:
	friend class FContentLoader;

	UPROPERTY()
	FName InternalVariableName;
	/** Component with the default values. Its name is that of the variable with "_GEN_VARIABLE" appended. */
	UPROPERTY()
	TObjectPtr<UObject> ComponentTemplate;

	/** Result of GetNativeMember, which is looked up only once. */
	mutable const FObjectProperty* NativeMember = nullptr;
	mutable bool bKnowsNativeMember = false;
};
