// Colors of signal blocks on tracks

#include "Railways/QPBuildableRailroadTrack.h"
#include "Railways/QPRailroadSubsystem.h"
#include "Splines/QPSplineMeshGenerationLibrary.h"

void AQPBuildableRailroadTrack::ShowBlockVisualization()
{
	if (!mBlockVisualization.IsValid())
	{
		UInstancedSplineMeshComponent* const overlay = NewObject<UInstancedSplineMeshComponent>(this);
		overlay->SetupAttachment(RootComponent);
		overlay->SetCanEverAffectNavigation(false);
		overlay->SetNumCustomDataFloats(mBlockVisualizationNumPrimitiveDataFloats);
		overlay->PerInstanceDataCountOffset = mBlockVisualizationNumPerInstancePrimitiveDataCountOffset;
		overlay->SplineDataSettings = mBlockVisualizationSplineDataSettings;
		overlay->SetStaticMesh(mBlockVisualizationMesh);
		UQPSplineMeshGenerationLibrary::BuildSplineMeshesInstanced(mSplineComponent, mBlockVisualizationMeshLength, overlay);
		overlay->RegisterComponent();
		mBlockVisualization = overlay;
	}
	OnRep_SignalBlockID();
}

void AQPBuildableRailroadTrack::StopBlockVisualization()
{
	if (UInstancedSplineMeshComponent* const overlay = mBlockVisualization.Get())
	{
		overlay->DestroyComponent();
	}
	mBlockVisualization = nullptr;
}

void AQPBuildableRailroadTrack::OnRep_SignalBlockID()
{
	UInstancedSplineMeshComponent* const overlay = mBlockVisualization.Get();
	const AQPRailroadSubsystem* const railways = overlay ? AQPRailroadSubsystem::Get(GetWorld()) : nullptr;
	if (!railways)
	{
		return;
	}
	const FLinearColor color = railways->GetBlockVisualizationColor(mSignalBlockID);
	const float parts[] = {color.R, color.G, color.B};
	for (int32 instance = 0; instance < overlay->GetInstanceCount(); ++instance)
	{
		for (int32 part = 0; part < 3; ++part)
		{
			overlay->SetCustomDataValue(instance, mBlockVisualizationColorDataStartIndex + part, parts[part], false);
		}
	}
	overlay->MarkRenderStateDirty();
}
