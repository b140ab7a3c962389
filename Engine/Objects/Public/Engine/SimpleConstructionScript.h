#pragma once

#include "UObject/Object.h"
#include "UObject/ObjectPtr.h"
#include "SimpleConstructionScript.generated.h"

class USCS_Node;

/** The components that one content class adds, as a tree of nodes. There may be several root nodes. */
UCLASS(Within = BlueprintGeneratedClass)
class ENGINE_API USimpleConstructionScript : public UObject
{
	GENERATED_BODY()
public:
	/** Returns the nodes in order of declaration. Actors get their components in the same order. */
	const TArray<TObjectPtr<USCS_Node>>& GetAllNodes() const { return AllNodes; }
	/** Returns the nodes that have no parent node in this Blueprint class. They may be attached to inherited components. */
	const TArray<TObjectPtr<USCS_Node>>& GetRootNodes() const { return RootNodes; }
	USCS_Node* FindSCSNode(FName variableName) const;

	/** If `parent` is null, adds a root node. */
	void AddNode(USCS_Node* node, USCS_Node* parent = nullptr);

private:
	UPROPERTY()
	TArray<TObjectPtr<USCS_Node>> AllNodes;
	UPROPERTY()
	TArray<TObjectPtr<USCS_Node>> RootNodes;
};
