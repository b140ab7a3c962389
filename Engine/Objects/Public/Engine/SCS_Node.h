#pragma once

#include "UObject/Object.h"
#include "UObject/ObjectPtr.h"
#include "SCS_Node.generated.h"

class FObjectProperty;
class UActorComponent;
class UBlueprintGeneratedClass;

/** One component that a content class adds: what it is, where it hangs, and its values. */
UCLASS(Within = SimpleConstructionScript)
class ENGINE_API USCS_Node : public UObject
{
	GENERATED_BODY()
public:
	UPROPERTY()
	TObjectPtr<UClass> ComponentClass;
	UPROPERTY()
	TArray<TObjectPtr<USCS_Node>> ChildNodes;

	/** The socket or bone of the parent. */
	UPROPERTY()
	FName AttachToName;
	/** For root nodes: the component of a parent class that it hangs from, or none for the root component. */
	UPROPERTY()
	FName ParentComponentOrVariableName;
	/** The class that adds that component, when content does. */
	UPROPERTY()
	FName ParentComponentOwnerClassName;
	UPROPERTY()
	bool bIsParentComponentNative = false;

	/** The name that the component has in each actor. */
	FName GetVariableName() const { return InternalVariableName; }
	/** The member by which native code knows the component: it has the same name. Null when there is none. Game thread. */
	const FObjectProperty* GetNativeMember() const;
	const TArray<TObjectPtr<USCS_Node>>& GetChildNodes() const { return ChildNodes; }

	/** The node of that variable in a parent of the class, and who owns it; null when there is none. */
	static const USCS_Node* FindInherited(
		const UBlueprintGeneratedClass* type, FName variableName, const UBlueprintGeneratedClass*& outOwner);

	/** The values for actors of that class: those of the most derived class that changed them. */
	UActorComponent* GetActualComponentTemplate(const UBlueprintGeneratedClass* actualClass) const;

	bool IsEditorOnly() const override;

	/** What stands behind a variable's name in that of its template. */
	static const TCHAR* const ComponentTemplateNameSuffix;

private:
	friend class FContentLoader;

	UPROPERTY()
	FName InternalVariableName;
	/** The component that holds the values. Its name is the variable's with "_GEN_VARIABLE" behind it. */
	UPROPERTY()
	TObjectPtr<UObject> ComponentTemplate;

	/** Looked up for the first actor. */
	mutable const FObjectProperty* NativeMember = nullptr;
	mutable bool bKnowsNativeMember = false;
};
