// Texts and reactions for what happens to players: tube junctions, damage, death and outfits.

#include "Character/QPCharacterMovementComponent.h"
#include "Character/QPCharacterPlayer.h"
#include "Components/StaticMeshComponent.h"
#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "Customization/QPPlayerCustomizationDesc.h"
#include "GameFramework/DamageType.h"
#include "Interface/QPGameUI.h"
#include "Interface/QPPlayerNameTagWidget.h"
#include "Pipes/QPPipeConnectionComponentBase.h"
#include "Pipes/Tubes/QPBuildablePipeHyperJunction.h"
#include "Player/QPPlayerController.h"
#include "PlayerBodies.h"
#include "SampleNewsDisplay.h"
#include "SampleWidgets.h"
#include "ThingNames.h"

namespace
{
	/** Example: "The tube divides: 1 leads to the mine; 2 leads to the camp (chosen)" */
	FString TellOfFork(const AQPCharacterPlayer& body)
	{
		const FQPPendingHyperJunctionInfo fork = body.GetPendingHyperJunctionInfo();
		if (!IQPDismantleInterface::IsStillThere(fork.mJunction))
		{
			return FString();
		}
		// Reads the labels anew, because another player may have just renamed the exits.
		const TArray<FQPPipeHyperJunctionConnectionInfo> exits =
			fork.mJunction->GetConnectionInfoListForConnection(fork.mConnectionEnteredThrough);
		const UQPPipeConnectionComponentBase* chosen =
			body.GetHyperTubeJunctionOutputConnectionFromHistory(fork.mConnectionEnteredThrough);
		chosen = chosen ? chosen : fork.mJunction->GetDefaultOutputConnection(fork.mConnectionEnteredThrough);
		TArray<FString> ways;
		for (int32 index = 0; index < exits.Num(); ++index)
		{
			const bool isChosen = exits[index].Connection == chosen;
			// Leaves out exits without a tube, because the player would fall out there.
			if (isChosen || exits[index].Connection->IsConnected())
			{
				ways.Add(FString::Printf(TEXT("%d leads to %s%s"), index + 1, *exits[index].ConnectionLabel.ToString(),
					isChosen ? TEXT(" (chosen)") : TEXT("")));
			}
		}
		return ways.Num() < 2 ? FString()
							  : TEXT("The tube divides. Press a number to choose: ") + FString::Join(ways, TEXT("; "));
	}

	FString TellOfBody(const AQPCharacterPlayer* body)
	{
		if (!body->IsAliveAndWell())
		{
			return body->GetReviveProgress() > 0.f ? FString(TEXT("Another player is reviving you")) : FString();
		}
		return IsUnderWater(*body) ? FString(TEXT("You are under water and have no air: swim up"))
			   : body->GetQPMovementComponent()->IsSwimming()
				   ? FString(TEXT("You are swimming, so you cannot use tools or the build gun"))
				   : TellOfFork(*body);
	}

	/** Called for the number keys. If a tube junction is ahead, chooses the exit with this number. */
	bool ChooseExit(UQPGameUI* screen, int32 index)
	{
		AQPCharacterPlayer* const body = screen->GetOwningPlayerPawn<AQPCharacterPlayer>();
		const FQPPendingHyperJunctionInfo fork = body ? body->GetPendingHyperJunctionInfo() : FQPPendingHyperJunctionInfo();
		if (!IsValid(fork.mJunction.Get()) || !fork.mAvailableOutputConnections.IsValidIndex(index))
		{
			return false;
		}
		body->Server_UpdateHyperJunctionOutputConnection(
			fork.mConnectionEnteredThrough, fork.mAvailableOutputConnections[index].Connection);
		return true;
	}

	void FeelDamage(AQPCharacterPlayer* body, AActor*, float, const UDamageType* type, AController*, AActor* causer)
	{
		body->ApplyDamagePostProcess();
		if (body->IsLocallyControlled())
		{
			const FString name = GetCauseOfWound(*body, type ? type->GetClass() : nullptr, causer);
			USampleNewsDisplay::Tell(
				body->GetQPPlayerController(), name.IsEmpty() ? FString(TEXT("You are hurt")) : TEXT("You are hurt: ") + name);
		}
	}

	void Dress(AQPCharacterPlayer* body, const FPlayerCustomizationData& looks)
	{
		UStaticMeshComponent* helmet = nullptr;
		body->ForEachComponent<UStaticMeshComponent>(
			false, [&helmet](UStaticMeshComponent* part) { helmet = part->GetFName() == TEXT("mHelmetMesh") ? part : helmet; });
		const TSubclassOf<UQPPlayerHelmetCustomizationDesc> wanted = looks.HelmetCustomizationDesc;
		if (helmet && wanted)
		{
			helmet->SetStaticMesh(UQPPlayerHelmetCustomizationDesc::GetHelmetMesh(wanted));
			const FName socket = UQPPlayerHelmetCustomizationDesc::GetHelmetSocketName(wanted);
			helmet->AttachToComponent(helmet->GetAttachParent(), FAttachmentTransformRules::KeepRelativeTransform,
				socket.IsNone() ? FName(TEXT("Head")) : socket);
			helmet->SetRelativeTransform(UQPPlayerHelmetCustomizationDesc::GetHelmetOffset(wanted));
			const TArray<UMaterialInterface*> materials = UQPPlayerHelmetCustomizationDesc::GetHelmetMaterialOverrides(wanted);
			// Also removes materials of the previous helmet. Starts with the last one, because the list of overrides gets shorter.
			for (int32 index = FMath::Max(materials.Num(), helmet->OverrideMaterials.Num()) - 1; index >= 0; --index)
			{
				helmet->SetMaterial(index, materials.IsValidIndex(index) ? materials[index] : nullptr);
			}
		}
	}

	const FScriptBodyRegistration State(TEXT("Player.TellState"), MakeScriptBody(&TellOfBody));
	const FScriptBodyRegistration Exit(TEXT("Tubes.Choose"), MakeScriptBody(&ChooseExit));
	const FScriptBodyRegistration Hurt(TEXT("Player.FeelDamage"), MakeScriptBody(&FeelDamage));
	const FScriptBodyRegistration Looks(TEXT("Player.Dress"), MakeScriptBody(&Dress));

	const FScriptBodyRegistration Name(TEXT("Player.ShowName"),
		MakeScriptBody([](const UQPPlayerNameTagWidget* tag)
			{ ShowText(*tag, TEXT("Name"), tag->mPlayerName + (tag->mIsPlayerCheckmarked ? FirstCamperMark : TEXT(""))); }));
}
