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

	/** Socket or bone of the parent component to which this component is attached. */
	UPROPERTY()
	FName AttachToName;
	/**
	 * Name of the inherited component to which this component is attached. None means the root component. Only for nodes without a parent
	 * node.
	 */
	UPROPERTY()
	FName ParentComponentOrVariableName;
	/** Name of the content class that adds the component ParentComponentOrVariableName. None if a native class adds it. */
	UPROPERTY()
	FName ParentComponentOwnerClassName;
	UPROPERTY()
	bool bIsParentComponentNative = false;

	/** Name of the component that this node adds to each actor of the class. */
	FName GetVariableName() const { return InternalVariableName; }
	/** Returns the actor's C++ member for this component. Null if there is none. Game thread only. */
	const FObjectProperty* GetNativeMember() const;
	const TArray<TObjectPtr<USCS_Node>>& GetChildNodes() const { return ChildNodes; }

	/** Finds the inherited component `variableName`. Sets `outOwner` to the parent class that adds it. Returns null if none does. */
	static const USCS_Node* FindInherited(
		const UBlueprintGeneratedClass* type, FName variableName, const UBlueprintGeneratedClass*& outOwner);

	/** Returns the component's default values for actors of class `actualClass`. Derived classes can have their own. */
	UActorComponent* GetActualComponentTemplate(const UBlueprintGeneratedClass* actualClass) const;

	bool IsEditorOnly() const override;

	/** Suffix that turns the name of a variable into the name of its template. */
	static const TCHAR* const ComponentTemplateNameSuffix;

private:
	friend class FContentLoader;

	UPROPERTY()
	FName InternalVariableName;
	/** Component with the default values. Its name is the name of the variable with "_GEN_VARIABLE" at the end. */
	UPROPERTY()
	TObjectPtr<UObject> ComponentTemplate;

	mutable const FObjectProperty* NativeMember = nullptr;
	mutable bool bKnowsNativeMember = false;
};
