#include "Decor/QPBuildableLadder.h"

#include "Buildables/QPColoredInstanceMeshProxy.h"
#include "Buildables/QPLadderComponent.h"
#include "Holograms/Structures/QPLadderHologram.h"
#include "Net/Replication.h"

AQPBuildableLadder::AQPBuildableLadder()
{
	const auto createClimb = [this](const TCHAR* name, double yaw)
	{
		UQPLadderComponent* const climb = CreateDefaultSubobject<UQPLadderComponent>(name);
		climb->SetupAttachment(RootComponent);
		climb->SetMobility(EComponentMobility::Movable);
		climb->SetRelativeRotation(FRotator(0, yaw, 0));
		return climb;
	};
	// Players can climb on both sides. Each of the two components faces the rungs from its side.
	mFrontLadderComponent = createClimb(TEXT("Front Ladder Component"), 180);
	mBackLadderComponent = createClimb(TEXT("Back Ladder Component"), 0);
	mHologramClass = AQPLadderHologram::StaticClass();
	mLadderClearanceData.Type = EClearanceType::CT_Soft;
}

void AQPBuildableLadder::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME_CONDITION(AQPBuildableLadder, mNumSegments, COND_InitialOnly);
}

void AQPBuildableLadder::BeginPlay()
{
	Super::BeginPlay();
	OnRep_NumSegments();
}

void AQPBuildableLadder::PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion)
{
	Super::PostLoadGame_Implementation(saveVersion, gameVersion);
	OnRep_NumSegments();
}

void AQPBuildableLadder::SetNumSegments(int32 count, bool force)
{
	if (Exchange(mNumSegments, count) != count || force)
	{
		OnRep_NumSegments();
	}
}

FTransform AQPBuildableLadder::GetSegmentTransform(int32 index) const
{
	return FTransform(FRotator(0, 90, 0), FVector(0, 0, index * mMeshHeight));
}

void AQPBuildableLadder::OnRep_NumSegments()
{
	constexpr double ClimbDepth = 20.;
	// An edited save or an altered server can contain any number.
	mNumSegments = FMath::Clamp(mNumSegments, 1, FMath::Max(mMaxSegmentCount, 1));
	const double middle = GetLadderHeight() * 0.5;
	const FVector climb(ClimbDepth, mWidth * 0.5, middle);
	mFrontLadderComponent->SetBoxExtent(climb);
	mBackLadderComponent->SetBoxExtent(climb);
	mFrontLadderComponent->SetRelativeLocation(FVector(ClimbDepth, 0, middle));
	mBackLadderComponent->SetRelativeLocation(FVector(-ClimbDepth, 0, middle));
	UpdateMeshes();

	const FVector room(5., mWidth * 0.45, middle);
	const FVector center(0, 0, mMeshHeight * 0.5 + middle);
	mLadderClearanceData.ClearanceBox = FBox(center - room, center + room);
}

void AQPBuildableLadder::UpdateMeshes()
{
	constexpr float DrawDistance = 25000.f;
	while (mLadderMeshes.Num() > mNumSegments)
	{
		mLadderMeshes.Pop()->DestroyComponent();
	}
	while (mLadderMeshes.Num() < mNumSegments)
	{
		UQPColoredInstanceMeshProxy* const segment = NewObject<UQPColoredInstanceMeshProxy>(this);
		segment->SetupAttachment(RootComponent);
		segment->SetMobility(EComponentMobility::Movable);
		segment->SetCollisionEnabled(ECollisionEnabled::QueryAndPhysics);
		segment->SetCachedMaxDrawDistance(DrawDistance);
		segment->SetRelativeTransform(GetSegmentTransform(mLadderMeshes.Num()));
		segment->SetStaticMesh(mLadderSegmentMesh);
		segment->RegisterComponent();
		mLadderMeshes.Add(segment);
	}
}

void AQPBuildableLadder::GetClearanceData_Implementation(TArray<FQPClearanceData>& out_data) const
{
	Super::GetClearanceData_Implementation(out_data);
	out_data.Add(mLadderClearanceData);
}
