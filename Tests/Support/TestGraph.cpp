#include "TestGraph.h"

void UTestGraphNode::GatherActorListsForConnection(const FConnectionGatherActorListParameters& params)
{
	const FNetViewer& viewer = params.Viewers[0];
	Relevant.Reset();
	for (AActor* const actor : ReplicationActorList)
	{
		if (actor->IsNetRelevantFor(viewer.InViewer, viewer.ViewTarget, viewer.ViewLocation))
		{
			Relevant.Add(actor);
		}
	}
	params.OutGatheredReplicationLists.AddReplicationActorList(Relevant);
}
