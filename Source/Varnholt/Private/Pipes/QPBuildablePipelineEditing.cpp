// Splitting pipes, and merging them with their fluid

#include "Pipes/QPBuildablePipeline.h"
#include "Pipes/QPBuildablePipelineFlowIndicator.h"
#include "Pipes/QPPipeConnectionComponent.h"
#include "Splines/SplineBuildings.h"
#include "VarnholtLog.h"

TArray<AQPBuildablePipeline*> AQPBuildablePipeline::Split(
	AQPBuildablePipeline* pipeline, float offset, bool connectNewPipelines, AActor*)
{
	check(pipeline);
	const USplineComponent* const spline = pipeline->mSplineComponent;
	const TArray<FSplinePointData>& points = pipeline->GetSplinePointData();
	check(points.Num() >= 2 && points.Num() == spline->GetNumberOfSplinePoints());
	if (offset < 0 || offset > pipeline->GetLength())
	{
		UE_LOG(LogGame, Warning, TEXT("AQPBuildablePipeline::Split, failed to split '%s'."), *pipeline->GetName());
		return {};
	}

	TArray<FSplinePointData> first;
	TArray<FSplinePointData> second;
	FSplineBuildings::Cut(spline, points, offset, first, second);
	const FVector cut = pipeline->GetActorLocation() + first.Last().Location;
	UQPPipeConnectionComponentBase* const atBegin = pipeline->mConnection0->TakePartner();
	UQPPipeConnectionComponentBase* const atEnd = pipeline->mConnection1->TakePartner();
	AQPBuildablePipeline* const before =
		CastChecked<AQPBuildablePipeline>(pipeline->BeginReplacement(pipeline->GetActorLocation(), MoveTemp(first)));
	AQPBuildablePipeline* const after = CastChecked<AQPBuildablePipeline>(pipeline->BeginReplacement(cut, MoveTemp(second)));
	pipeline->HandOverPassthrough(0, before);
	pipeline->HandOverPassthrough(1, after);
	Join(before->mConnection0, atBegin);
	if (connectNewPipelines)
	{
		before->mConnection1->SetConnection(after->mConnection0);
	}
	Join(after->mConnection1, atEnd);
	for (AQPBuildablePipeline* const part : {before, after})
	{
		part->AddIgnoredActorForIndicator(pipeline);
		part->DeferredBeginPlay();
	}
	FSplineBuildings::HandOnPrice<AQPBuildablePipeline>({pipeline}, {before, after});
	before->TakeFluidFrom(pipeline, offset / pipeline->GetLength());
	after->TakeFluidFrom(pipeline);
	DismantleReplaced(pipeline);
	return {before, after};
}

AQPBuildablePipeline* AQPBuildablePipeline::Merge(TArray<AQPBuildablePipeline*> pipelines, AActor* instigator)
{
	check(pipelines.Num() >= 2 && !pipelines.Contains(nullptr));
	AQPBuildablePipeline* const first = pipelines[0];
	AQPBuildablePipeline* const last = pipelines.Last();
	const auto refuse = [&pipelines](const TCHAR* between, const TCHAR* reason)
	{
		UE_LOG(LogHologram, Warning, TEXT("AQPBuildablePipeline::Merge, failed to merge, '%s' %s '%s' %s."),
			*pipelines[0]->GetName(), between, *pipelines[1]->GetName(), reason);
		return nullptr;
	};
	for (int32 index = 1; index < pipelines.Num(); ++index)
	{
		const AQPBuildablePipeline* const earlier = pipelines[index - 1];
		const AQPBuildablePipeline* const later = pipelines[index];
		if (later->mConnection0->GetConnection() != earlier->mConnection1)
		{
			return refuse(TEXT("and"), TEXT("are not connected"));
		}
		if (later->GetClass() != first->GetClass())
		{
			return refuse(TEXT("and"), TEXT("are not of the same class"));
		}
		if (earlier->IsAboutToBeDismantled() || later->IsAboutToBeDismantled())
		{
			return refuse(TEXT("or"), TEXT("is about to be dismantled"));
		}
	}

	TArray<FSplinePointData> points = first->GetSplinePointData();
	for (int32 index = 1; index < pipelines.Num(); ++index)
	{
		FSplineBuildings::Append(
			points, pipelines[index]->GetSplinePointData(), pipelines[index]->GetActorLocation() - first->GetActorLocation());
	}
	FSplineBuildings::RemovePointsOnStraightLines(points);

	UQPPipeConnectionComponentBase* const atBegin = first->mConnection0->TakePartner();
	UQPPipeConnectionComponentBase* const atEnd = last->mConnection1->TakePartner();
	AQPBuildablePipeline* const pipeline =
		CastChecked<AQPBuildablePipeline>(first->BeginReplacement(first->GetActorLocation(), MoveTemp(points)));
	first->HandOverPassthrough(0, pipeline);
	last->HandOverPassthrough(1, pipeline);
	Join(pipeline->mConnection0, atBegin);
	Join(pipeline->mConnection1, atEnd);
	pipeline->AddIgnoredActorForIndicator(instigator);
	for (AQPBuildablePipeline* const old : pipelines)
	{
		pipeline->AddIgnoredActorForIndicator(old);
	}
	pipeline->DeferredBeginPlay();
	FSplineBuildings::HandOnPrice<AQPBuildablePipeline>(pipelines, {pipeline});
	for (AQPBuildablePipeline* const old : pipelines)
	{
		pipeline->TakeFluidFrom(old);
		DismantleReplaced(old);
	}
	return pipeline;
}
