#pragma once

#include "UObject/Object.h"
#include "UObject/ObjectPtr.h"
#include "SimpleConstructionScript.generated.h"

class USCS_Node;

/** The components that one content class adds, as a forest of nodes. */
UCLASS(Within = BlueprintGeneratedClass)
class ENGINE_API USimpleConstructionScript : public UObject
{
	GENERATED_BODY()
public:
	/** In order of declaration, which is the order in which actors get them. */
	const TArray<TObjectPtr<USCS_Node>>& GetAllNodes() const { return AllNodes; }
	/** Those that are no child of another node of this class. */
	const TArray<TObjectPtr<USCS_Node>>& GetRootNodes() const { return RootNodes; }
	USCS_Node* FindSCSNode(FName variableName) const;

	/** A null parent makes a root node. */
	void AddNode(USCS_Node* node, USCS_Node* parent = nullptr);

private:
	UPROPERTY()
	TArray<TObjectPtr<USCS_Node>> AllNodes;
	UPROPERTY()
	TArray<TObjectPtr<USCS_Node>> RootNodes;
};
