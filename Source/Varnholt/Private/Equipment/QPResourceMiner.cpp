#include "Equipment/QPResourceMiner.h"

#include "Character/QPCharacterPlayer.h"
#include "Engine/World.h"
#include "Interface/QPOutlineComponent.h"
#include "Inventory/QPInventoryComponentEquipment.h"
#include "Net/Replication.h"
#include "Resources/QPResourceNode.h"

AQPResourceMiner::AQPResourceMiner()
{
	mEquipmentSlot = EEquipmentSlot::ES_ARMS;
	mDefaultEquipmentActions |= EDefaultEquipmentAction::PrimaryFire;
	mArmAnimation = EArmEquipment::AE_ResourceCollector;
	mNeedsDefaultEquipmentMappingContext = true;
	PrimaryActorTick.bCanEverTick = true;
}

void AQPResourceMiner::Tick(float dt)
{
	Super::Tick(dt);
	if (IsEquipped() && GetInstigator() && (HasAuthority() || IsLocalInstigator()))
	{
		if (!GetPlayerCharacter()->IsAliveAndWell())
		{
			// Otherwise, the mining would continue after the player was revived.
			DropRequest();
		}
		UpdatePendingResourceNode(mActiveResourceNode);
		UpdateActiveMining(dt, false);
		if (IsLocalInstigator() && !mActiveResourceNode && !mAwaitsServer)
		{
			PutAwayAfterMining();
		}
	}
}

void AQPResourceMiner::WasEquipped_Implementation()
{
	Super::WasEquipped_Implementation();
	mAwaitsServer = mIsRequestPending;
}

void AQPResourceMiner::WasUnEquipped_Implementation()
{
	// Does not call StopActiveMining, because the client has already stopped and needs no message.
	DropRequest();
	if (AQPResourceNode* const node = Exchange(mActiveResourceNode, nullptr))
	{
		K2_OnStoppedMining(node);
	}
	if (AQPResourceNode* const previous = Exchange(mPendingResourceNode, nullptr))
	{
		OnPendingResourceNodeChanged(previous);
	}
	Super::WasUnEquipped_Implementation();
}

void AQPResourceMiner::PutAwayAfterMining()
{
	AQPCharacterPlayer* const character = GetPlayerCharacter();
	const UQPInventoryComponentEquipment* const hands = character ? character->GetEquipmentSlot(mEquipmentSlot) : nullptr;
	if (mOverrideEquipment && hands && hands->GetEquipmentInInventory() == this && hands->GetEquipmentInSlot() != this)
	{
		// Waits until the server has unequipped the tool. Otherwise, this request would be sent again in each frame.
		mAwaitsServer = true;
		character->ClearOverrideEquipment(this);
	}
}

void AQPResourceMiner::RequestMining()
{
	mWantsToMine = true;
	mLastPressTime = GetWorld()->GetTimeSeconds();
}

void AQPResourceMiner::DropRequest()
{
	mWantsToMine = false;
	mLastPressTime = 0.;
}

bool AQPResourceMiner::IsHeldLong() const
{
	return GetWorld()->GetTimeSeconds() - mLastPressTime >= mMaximumHoldDurationToToggle;
}

void AQPResourceMiner::HandleDefaultEquipmentActionEvent(EDefaultEquipmentAction action, EDefaultEquipmentActionEvent actionEvent)
{
	Super::HandleDefaultEquipmentActionEvent(action, actionEvent);
	if (action != EDefaultEquipmentAction::PrimaryFire)
	{
		return;
	}
	if (actionEvent == EDefaultEquipmentActionEvent::Pressed)
	{
		mWantsToMine = !mWantsToMine;
		mLastPressTime = GetWorld()->GetTimeSeconds();
	}
	else if (actionEvent == EDefaultEquipmentActionEvent::Released && IsHeldLong())
	{
		DropRequest();
	}
}

void AQPResourceMiner::StopMiningIfNotToggleBased()
{
	// Has the same effect as releasing the mining tool's own key. If the client's request is still pending, the server receives the release
	// after the request. The tool may not be equipped here yet.
	if (mWantsToMine || mIsRequestPending)
	{
		TriggerDefaultEquipmentActionEvent(EDefaultEquipmentAction::PrimaryFire, EDefaultEquipmentActionEvent::Released);
	}
}

void AQPResourceMiner::AttemptAutoEquipAndStartMining(AQPResourceNode* resourceNode)
{
	mIsRequestPending = !HasAuthority();
	Server_AttemptAutoEquipAndStartMining(resourceNode);
}

void AQPResourceMiner::Server_AttemptAutoEquipAndStartMining_Implementation(AQPResourceNode* resourceNode)
{
	AQPCharacterPlayer* const character = Cast<AQPCharacterPlayer>(GetOwner());
	if (!IsValid(resourceNode) || !character || !character->IsAliveAndWell())
	{
		return;
	}
	if (resourceNode == mActiveResourceNode && IsHeldLong())
	{
		ForceStopMining();
		return;
	}
	UpdatePendingResourceNode(resourceNode);
	if (mPendingResourceNode != resourceNode)
	{
		return;
	}
	if (!IsEquipped())
	{
		mOverrideEquipment ? character->SetOverrideEquipment(this)
						   : character->GetEquipmentSlot(mEquipmentSlot)->SetActiveEquipment(this);
	}
	if (!IsEquipped())
	{
		return;
	}
	RequestMining();
	UpdateActiveMining(0.f, false);
	if (!mActiveResourceNode)
	{
		DropRequest();
	}
	if (!IsLocalInstigator())
	{
		mActiveResourceNode ? Client_StartServerGuidedMining(resourceNode) : Client_ForceStopMining();
	}
}

void AQPResourceMiner::Client_StartServerGuidedMining_Implementation(AQPResourceNode* resourceNode)
{
	mAwaitsServer = false;
	mIsRequestPending = false;
	UpdatePendingResourceNode(resourceNode);
	if (resourceNode && mPendingResourceNode == resourceNode)
	{
		RequestMining();
		UpdateActiveMining(0.f, false);
		if (!mActiveResourceNode)
		{
			DropRequest();
		}
	}
}

void AQPResourceMiner::Server_ClientStartedMining_Implementation(AQPResourceNode* resourceNode)
{
	if (!IsEquipped() || !IsValid(resourceNode) || resourceNode == mActiveResourceNode)
	{
		return;
	}
	UpdatePendingResourceNode(resourceNode);
	mWantsToMine = true;
	UpdateActiveMining(0.f, mPendingResourceNode != resourceNode);
	if (mActiveResourceNode != resourceNode)
	{
		ForceStopMining();
		Client_ForceStopMining();
	}
}

void AQPResourceMiner::UpdatePendingResourceNode(AQPResourceNode* preferredNode)
{
	AQPResourceNode* const previous = Exchange(mPendingResourceNode, nullptr);
	if (IsLocalInstigator())
	{
		// Uses the owner, like IsLocalInstigator, because the tool has no instigator until it is equipped.
		const AQPCharacterPlayer* const character = Cast<AQPCharacterPlayer>(GetOwner());
		mPendingResourceNode = Cast<AQPResourceNode>(character ? character->GetBestUsableActor() : nullptr);
	}
	else if (TArray<FOverlapResult> overlaps; OverlapForResourceNode(overlaps))
	{
		for (const FOverlapResult& overlap : overlaps)
		{
			AQPResourceNode* const node = Cast<AQPResourceNode>(overlap.GetActor());
			if (node && (!mPendingResourceNode || node == preferredNode))
			{
				mPendingResourceNode = node;
			}
		}
	}
	if (mPendingResourceNode != previous)
	{
		OnPendingResourceNodeChanged(previous);
	}
}

bool AQPResourceMiner::OverlapForResourceNode(TArray<FOverlapResult>& out_overlaps) const
{
	const AQPCharacterPlayer* const character =
		GetInstigatorCharacter() ? GetInstigatorCharacter() : Cast<AQPCharacterPlayer>(GetOwner());
	if (!character)
	{
		return false;
	}
	// The player's location differs a little between client and server.
	constexpr float Tolerance = 100.f;
	FCollisionQueryParams params;
	params.AddIgnoredActor(character);
	params.AddIgnoredActor(this);
	return GetWorld()->OverlapMultiByProfile(out_overlaps, character->GetPawnViewLocation(), FQuat::Identity, TEXT("Resource"),
		FCollisionShape::MakeSphere(character->GetUseDistance() + Tolerance), params);
}

void AQPResourceMiner::OnPendingResourceNodeChanged_Implementation(AQPResourceNode* previousNode)
{
	if (!IsLocalInstigator())
	{
		return;
	}
	if (mPendingResourceNode)
	{
		UQPOutlineComponent::ShowOutlineFor(GetInstigatorCharacter(), mPendingResourceNode, EOutlineColor::OC_USABLE);
	}
	else
	{
		UQPOutlineComponent::HideOutlineFor(GetInstigatorCharacter(), previousNode);
	}
}

void AQPResourceMiner::UpdateActiveMining(float dt, bool forceStop)
{
	// The server finishes a cycle whose resources it has already given. Otherwise, restarting would give the next resources too early.
	if (mActiveResourceNode || (HasAuthority() && mCycleCompletionReported))
	{
		// Number of seconds by which a cycle may be shorter, because the client's animation can end early.
		const float tolerance = HasAuthority() ? 0.5f : 0.25f;
		mMiningProgress += dt;
		if (mMiningProgress >= mMiningCycleDuration - tolerance)
		{
			// If the client's report about this cycle has not arrived yet, the server accepts one more report in the next cycle.
			mIsReportOverdue |= !mCycleCompletionReported;
			mCycleCompletionReported = false;
			// Counts the excess time toward the next cycle. Otherwise, the count would fall behind the player's animation.
			mMiningProgress = FMath::Fmod(mMiningProgress, FMath::Max(mMiningCycleDuration - tolerance, UE_KINDA_SMALL_NUMBER));
		}
	}
	const bool canMine = mWantsToMine && mPendingResourceNode && !forceStop;
	if (mActiveResourceNode)
	{
		if (!canMine || mActiveResourceNode != mPendingResourceNode)
		{
			StopActiveMining();
		}
	}
	else if (canMine)
	{
		mActiveResourceNode = mPendingResourceNode;
		mIsReportOverdue = false;
		K2_OnStartedMining();
		if (!HasAuthority())
		{
			Server_ClientStartedMining(mActiveResourceNode);
		}
	}
}

void AQPResourceMiner::StopActiveMining()
{
	AQPResourceNode* const node = Exchange(mActiveResourceNode, nullptr);
	if (!HasAuthority())
	{
		mCycleCompletionReported = false;
		mMiningProgress = 0.f;
	}
	K2_OnStoppedMining(node);
	if (HasAuthority() && !IsLocalInstigator())
	{
		Client_ForceStopMining();
	}
}

void AQPResourceMiner::ForceStopMining()
{
	DropRequest();
	if (mActiveResourceNode)
	{
		StopActiveMining();
	}
}

void AQPResourceMiner::Client_ForceStopMining_Implementation()
{
	mAwaitsServer = false;
	ForceStopMining();
}

void AQPResourceMiner::LocalCompleteMiningCycle()
{
	if (IsLocalInstigator() && mActiveResourceNode && !mCycleCompletionReported)
	{
		mCycleCompletionReported = !HasAuthority();
		Server_MiningCycleCompleted();
		K2_OnMiningCycleCompleted();
	}
}

void AQPResourceMiner::Server_MiningCycleCompleted_Implementation()
{
	if (!mActiveResourceNode)
	{
		DropRequest();
		Client_ForceStopMining();
	}
	else if (mCycleCompletionReported && !Exchange(mIsReportOverdue, false))
	{
		ForceStopMining();
	}
	else
	{
		mCycleCompletionReported = true;
		Multicast_MiningCycleCompleted();
		Server_GiveMiningRewards();
	}
}

void AQPResourceMiner::Multicast_MiningCycleCompleted_Implementation()
{
	if (!IsLocalInstigator())
	{
		K2_OnMiningCycleCompleted();
	}
}

void AQPResourceMiner::Server_GiveMiningRewards_Implementation()
{
	AQPCharacterPlayer* const character = GetInstigatorCharacter();
	if (!character || !mActiveResourceNode)
	{
		return;
	}
	const int32 amount = mActiveResourceNode->GetNumResourcesPerExtract();
	mActiveResourceNode->ExtractResourceAndGiveToPlayer(character, amount);
	const FInventoryStack next(amount, mActiveResourceNode->GetResourceClass());
	if (!mActiveResourceNode->HasAnyResources() || !character->GetInventory()->HasEnoughSpaceForStack(next))
	{
		ForceStopMining();
	}
}

void AQPResourceMiner::OnRep_ActiveResourceNode(AQPResourceNode* previousNode)
{
	if (mActiveResourceNode)
	{
		K2_OnStartedMining();
	}
	else if (previousNode)
	{
		K2_OnStoppedMining(previousNode);
	}
}

void AQPResourceMiner::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME_CONDITION(AQPResourceMiner, mActiveResourceNode, COND_SkipOwner);
}
