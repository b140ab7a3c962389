#include "Buildables/QPFactoryLegsComponent.h"

#include "Components/MeshComponent.h"
#include "Engine/StaticMesh.h"
#include "Engine/World.h"
#include "GameFramework/Pawn.h"
#include "Net/Core/PushModel/PushModel.h"
#include "Net/Replication.h"
#include "ProxmeshInstanceData.h"
#include "Settings/QPFactorySettings.h"
#include "VarnholtLog.h"

namespace
{
	const TCHAR* const SocketPrefix = TEXT("foot_");
	constexpr float LegDrawDistance = 20000.f;

	/** Returns how far the foot sinks into the ground, in cm. More on steep ground. */
	double GetSink(const FVector& ground, const UStaticMesh& foot)
	{
		constexpr double SteepestUp = 0.707;
		constexpr double MostSink = 0.9;
		const double steepness = (1. - FMath::Max(ground.Z, SteepestUp)) / (1. - SteepestUp);
		return steepness * foot.GetBoundingBox().GetSize().Z * MostSink;
	}
}

FFeetOffset::FFeetOffset(FName socket)
{
	FString number = socket.ToString();
	if (number.RemoveFromStart(SocketPrefix) && number.Len() == 2)
	{
		FeetIndex = uint8(FCString::Atoi(*number));
		IsValidOffset = FeetIndex != 0;
	}
}

UQPFactoryLegsComponent::UQPFactoryLegsComponent()
{
	SetIsReplicatedByDefault(true);
}

void UQPFactoryLegsComponent::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME_WITH_PARAMS(UQPFactoryLegsComponent, mCachedFeetOffset, FDoRepLifetimeParams{.bIsPushBased = true});
}

UStaticMesh* UQPFactoryLegsComponent::GetLegMesh() const
{
	return mLegMeshOverride ? mLegMeshOverride : UQPFactorySettings::Get()->mLegMesh;
}

UStaticMesh* UQPFactoryLegsComponent::GetFootMesh() const
{
	return mFootMeshOverride ? mFootMeshOverride : UQPFactorySettings::Get()->mFootMesh;
}

float UQPFactoryLegsComponent::GetMaxLegLength() const
{
	return mMaxLegLengthOverride > 0.0001f ? mMaxLegLengthOverride : UQPFactorySettings::Get()->mMaxFeetLength;
}

TArray<FFeetOffset> UQPFactoryLegsComponent::TraceFeetOffsets(
	const FTransform& buildingTransform, const AActor* ignoreActor) const
{
	check(GetAttachParent());
	check(GetOwner());
	TArray<FFeetOffset> offsets;
	if (const UMeshComponent* const mesh = Cast<UMeshComponent>(GetAttachParent()))
	{
		for (const FName socket : mLegSocketNames)
		{
			offsets.Add(TraceFootOffset(*mesh, socket, buildingTransform, ignoreActor));
		}
	}
	return offsets;
}

FFeetOffset UQPFactoryLegsComponent::TraceFootOffset(
	const UMeshComponent& mesh, FName socket, const FTransform& buildingTransform, const AActor* ignoreActor) const
{
	FFeetOffset offset = mesh.DoesSocketExist(socket) ? FFeetOffset(socket) : FFeetOffset();
	if (offset.FeetIndex == 0)
	{
		return offset;
	}
	constexpr float Radius = 2.f;
	constexpr double PartAbove = 0.8;
	const FVector place = buildingTransform.TransformPosition(mesh.GetSocketTransform(socket, RTS_Actor).GetLocation());
	const double length = GetMaxLegLength();
	FCollisionQueryParams params;
	params.bFindInitialOverlaps = false;
	params.bIgnoreTouches = true;
	params.AddIgnoredActor(ignoreActor);
	FHitResult hit;
	const auto sweep = [&]
	{
		return GetWorld()->SweepSingleByChannel(hit, place + FVector(0, 0, PartAbove * length), place - FVector(0, 0, length),
			FQuat::Identity, ECC_WorldStatic, FCollisionShape::MakeSphere(Radius), params);
	};
	// Ignores players and creatures, because they will walk away.
	while ((offset.IsValidOffset = sweep()) && Cast<APawn>(hit.GetActor()))
	{
		params.AddIgnoredActor(hit.GetActor());
	}
	if (offset.IsValidOffset)
	{
		const UStaticMesh* const foot = GetFootMesh();
		const double sink = foot ? GetSink(hit.Normal, *foot) : 0.;
		offset.OffsetZ = float(hit.Location.Z - Radius - buildingTransform.GetLocation().Z - sink);
	}
	return offset;
}

void UQPFactoryLegsComponent::SetFeetOffsets(const TArray<FFeetOffset>& offsets)
{
	mCachedFeetOffset = offsets;
	MARK_PROPERTY_DIRTY_FROM_NAME(UQPFactoryLegsComponent, mCachedFeetOffset, this);
}

void UQPFactoryLegsComponent::SetFeetOffsetsToZero()
{
	TArray<FFeetOffset> offsets;
	for (const FName socket : mLegSocketNames)
	{
		const FFeetOffset offset(socket);
		if (offset.FeetIndex != 0)
		{
			offsets.Add(offset);
		}
	}
	SetFeetOffsets(offsets);
}

bool UQPFactoryLegsComponent::HasValidLegs() const
{
	return mCachedFeetOffset.ContainsByPredicate(
		[this](const FFeetOffset& foot) { return mMinimumLegLength == -1.f || FMath::Abs(foot.OffsetZ) > mMinimumLegLength; });
}

void UQPFactoryLegsComponent::CreateLegInstances(TArray<FInstanceData>& out_instances) const
{
	check(GetOwner());
	const UMeshComponent* const mesh = Cast<UMeshComponent>(GetAttachParent());
	if (!mesh)
	{
		UE_LOG(LogFactory, Warning, TEXT("Can't setup legs on '%s' as the component '%s' isn't attached to a mesh component."),
			*GetOwner()->GetName(), *GetName());
		return;
	}
	if (mLegSocketNames.IsEmpty())
	{
		UE_LOG(LogFactory, Warning,
			TEXT("No leg sockets specified on '%s', component '%s'. Consider adding sockets or removing component."),
			*GetOwner()->GetName(), *GetName());
		return;
	}
	if (HasValidLegs())
	{
		for (const FFeetOffset& foot : mCachedFeetOffset)
		{
			CreateFootInstanced(*mesh, foot, out_instances);
		}
	}
}

void UQPFactoryLegsComponent::CreateFootInstanced(
	const UMeshComponent& mesh, const FFeetOffset& foot, TArray<FInstanceData>& out_instances) const
{
	const FName socket = foot.FeetIndex != 0 ? FName(*FString::Printf(TEXT("%s%02u"), SocketPrefix, foot.FeetIndex)) : NAME_None;
	if (!mesh.DoesSocketExist(socket))
	{
		return;
	}
	const FTransform place = mesh.GetSocketTransform(socket, RTS_Actor);
	const FVector scale = place.GetScale3D() * mLegScale / mesh.GetRelativeScale3D();
	const auto add = [&](UStaticMesh* part, double height, double stretch)
	{
		FInstanceData& instance = out_instances.Emplace_GetRef();
		instance.Mesh = part;
		instance.RelativeTransform = FTransform(
			place.GetRotation(), FVector(place.GetLocation().X, place.GetLocation().Y, height), scale * FVector(1, 1, stretch));
		instance.DrawDistance = LegDrawDistance;
	};

	UStaticMesh* const leg = GetLegMesh();
	if (const double legHeight = leg ? leg->GetBoundingBox().GetSize().Z : 0.; legHeight > 0.)
	{
		add(leg, place.GetLocation().Z, FMath::Abs(foot.OffsetZ - place.GetLocation().Z) / legHeight);
	}
	if (UStaticMesh* const footMesh = GetFootMesh())
	{
		add(footMesh, foot.OffsetZ, 1.);
	}
}

void UQPFactoryLegsComponent::PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion)
{
	constexpr int32 FirstVersionWithLegs = 20;
	if (mCachedFeetOffset.IsEmpty())
	{
		return;
	}
	const FString building = GetFullNameSafe(GetOwner());
	if (saveVersion < FirstVersionWithLegs)
	{
		UE_LOG(LogFactory, Verbose, TEXT("Setting legs to 0 in building %s."), *building);
		SetFeetOffsetsToZero();
	}

	TSet<uint8> indices;
	for (const FFeetOffset& foot : mCachedFeetOffset)
	{
		indices.Add(foot.FeetIndex);
	}
	if (indices.Contains(0))
	{
		UE_LOG(LogFactory, Warning, TEXT("Found uninitialized legs in building %s."), *building);
		SetFeetOffsetsToZero();
	}
	else if (indices.Num() != mCachedFeetOffset.Num())
	{
		UE_LOG(LogFactory, Warning, TEXT("Found duplicate legs in building %s."), *building);
		SetFeetOffsetsToZero();
	}
	if (mCachedFeetOffset.Num() != mLegSocketNames.Num())
	{
		UE_LOG(LogFactory, Warning, TEXT("Found missmatching number of legs (%i) and sockets (%i) in building %s."),
			mCachedFeetOffset.Num(), mLegSocketNames.Num(), *building);
	}
}
