#include "Progression/QPResearchTree.h"

#include "VarnholtLog.h"

EResearchTreeStatus UQPResearchTree::GetResearchTreeStatus(TSubclassOf<UQPResearchTree> tree, UObject*)
{
	UE_LOG(LogGame, Warning, TEXT("Nothing can be researched yet: tree %s counts as locked."), *GetNameSafe(tree.Get()));
	return EResearchTreeStatus::ERTS_Locked;
}
