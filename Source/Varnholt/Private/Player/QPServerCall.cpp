#include "Player/QPServerCall.h"

#include "BuildGun/QPBuildGun.h"
#include "Character/QPCharacterPlayer.h"
#include "Engine/World.h"
#include "Framework/QPGameSession.h"
#include "Online/QPChatManager.h"
#include "Player/QPPlayerControllerBase.h"
#include "Player/QPPlayerState.h"
#include "UObject/Class.h"
#include "UObject/NoExportTypes.h"
#include "UObject/Property.h"
#include "VarnholtLog.h"

namespace
{
	struct FServerCalls
	{
		/** Declarations that Find has not added to ByTarget yet. Their classes may be registered later than the declarations. */
		TArray<FServerCall*> New;
		/** Declarations for functions and for classes. */
		TMap<const UStruct*, const FServerCall*> ByTarget;
	};

	FServerCalls& GetServerCalls()
	{
		static auto* const calls = new FServerCalls;
		return *calls;
	}

	/** Reasons for refusing a call. OutOfReach is not logged, because it also happens to honest players. */
	const TCHAR* const OutOfReach = TEXT("a place is out of reach");
	const TCHAR* const TooOften = TEXT("too often");
}

FServerCall& FServerCall::EvenDead()
{
	mAllowsDead = true;
	return *this;
}

FServerCall& FServerCall::OnAnyPlayer()
{
	mAllowsAnyPlayer = true;
	return *this;
}

FServerCall& FServerCall::FromAfar()
{
	mAllowsAfar = true;
	return *this;
}

FServerCall& FServerCall::WithBuildGun()
{
	mAllowsBuildGun = true;
	return *this;
}

FServerCall& FServerCall::PlacesWithin(double distance)
{
	mMaxDistance = distance;
	return *this;
}

FServerCall& FServerCall::ForAdmins()
{
	mNeedsAdmin = true;
	return *this;
}

FServerCall& FServerCall::MaxText(int32 length)
{
	mMaxText = length;
	return *this;
}

FServerCall& FServerCall::MaxEntries(int32 count)
{
	mMaxEntries = count;
	return *this;
}

FServerCall& FServerCall::PerSecond(float count)
{
	mPerSecond = count;
	return *this;
}

FServerCall& FServerCall::Declare(UClass* (*type)(), const TCHAR* function)
{
	FServerCall* const call = new FServerCall(type, function);
	GetServerCalls().New.Add(call);
	return *call;
}

const FServerCall& FServerCall::Find(const UFunction& function)
{
	FServerCalls& calls = GetServerCalls();
	for (const FServerCall* const call : calls.New)
	{
		const UClass* const type = call->Type();
		const UFunction* const named = call->Function ? type->FindFunctionByName(FName(call->Function)) : nullptr;
		checkf(!call->Function || (named && named->HasAnyFunctionFlags(FUNC_NetServer)),
			TEXT("%s::%s is no function of the server."), *type->GetName(), call->Function);
		calls.ByTarget.Add(named ? static_cast<const UStruct*>(named) : type, call);
	}
	calls.New.Reset();
	const FServerCall* found = calls.ByTarget.FindRef(&function);
	for (const UClass* type = function.GetOuterUClass(); type && !found; type = type->GetSuperClass())
	{
		found = calls.ByTarget.FindRef(type);
	}
	static const FServerCall strictest(nullptr, nullptr);
	return found ? *found : strictest;
}

class FServerCall::FInspector
{
public:
	FInspector(const FServerCall& call, AQPPlayerControllerBase& sender)
		: Call(call), Sender(sender), Body(AQPCharacterPlayer::FindBody(sender.GetPawn())), NumEntriesLeft(call.mMaxEntries)
	{
	}

	/** Returns the reason for refusing the call, or null. */
	const TCHAR* FindFault(const UFunction& function, const void* parameters)
	{
		if (Call.mNeedsAdmin && !AQPGameSession::IsPlayerAdmin(&Sender))
		{
			return TEXT("only admins may");
		}
		if (!Call.mAllowsDead && !(Body && Body->IsAliveAndWell()))
		{
			return TEXT("the player is dead");
		}
		if (!Spend(function))
		{
			return TooOften;
		}
		return FindFaultIn(function, parameters);
	}

private:
	bool Spend(const UFunction& function) const
	{
		constexpr float SecondsAtOnce = 4.f;
		const double now = Sender.GetWorld()->GetRealTimeSeconds();
		const float most = Call.mPerSecond * SecondsAtOnce;
		TMap<const UFunction*, FServerCallLedger::FAllowance>& allowances = Sender.GetServerCallLedger().Allowances;
		FServerCallLedger::FAllowance* allowance = allowances.Find(&function);
		if (!allowance)
		{
			allowance = &allowances.Add(&function, {most, now});
		}
		allowance->Count = FMath::Min(most, allowance->Count + float(now - allowance->Time) * Call.mPerSecond);
		allowance->Time = now;
		if (allowance->Count < 1.f)
		{
			return false;
		}
		allowance->Count -= 1.f;
		return true;
	}

	const TCHAR* FindFaultIn(const UStruct& type, const void* container)
	{
		for (TFieldIterator<FProperty> member(&type); member; ++member)
		{
			for (int32 index = 0; index < member->ArrayDim; ++index)
			{
				if (const TCHAR* const fault = FindFaultIn(**member, member->ContainerPtrToValuePtr<void>(container, index)))
				{
					return fault;
				}
			}
		}
		return nullptr;
	}

	const TCHAR* FindFaultIn(const FProperty& argument, const void* value)
	{
		if (const FNumericProperty* const number = CastField<FNumericProperty>(&argument))
		{
			const UEnum* const choices = number->GetIntPropertyEnum();
			// The square of a larger number overflows. A rotation with such numbers would become NaN when it is normalized.
			constexpr double Largest = 1e100;
			const bool isSafe = number->IsInteger() || FMath::Abs(number->GetFloatingPointPropertyValue(value)) < Largest;
			return !isSafe                                         ? TEXT("a number is not finite or too large")
				   : choices && !IsKnown(*choices, *number, value) ? TEXT("there is no such choice")
																   : nullptr;
		}
		if (const FEnumProperty* const choice = CastField<FEnumProperty>(&argument))
		{
			return IsKnown(*choice->GetEnum(), *choice->GetUnderlyingProperty(), value) ? nullptr
																						: TEXT("there is no such choice");
		}
		if (argument.IsA<FStrProperty>())
		{
			return FStrProperty::GetPropertyValue(value).Len() <= Call.mMaxText ? nullptr : TEXT("a text is too long");
		}
		if (argument.IsA<FTextProperty>())
		{
			// Patterns are refused before they are formatted, because nested patterns could fill the memory. The reference of a
			// translated text contains its keys, which could be long too.
			const FText& text = FTextProperty::GetPropertyValue(value);
			return text.IsFormatted() ? TEXT("a text has arguments")
				   : FMath::Max(text.ToString().Len(), text.GetSourceReference().Len()) <= Call.mMaxText
					   ? nullptr
					   : TEXT("a text is too long");
		}
		if (const FStructProperty* const members = CastField<FStructProperty>(&argument))
		{
			if (members->Struct->IsChildOf(TBaseStructure<FSoftObjectPath>::Get()))
			{
				constexpr int32 MaxPath = 1000;
				const FSoftObjectPath& path = *static_cast<const FSoftObjectPath*>(value);
				return path.ToString().Len() <= MaxPath ? nullptr : TEXT("a path is too long");
			}
			const TCHAR* const fault = FindFaultIn(*members->Struct, value);
			const bool isPlace = !fault && Call.mMaxDistance > 0. && members->Struct->IsChildOf(TBaseStructure<FVector>::Get());
			return isPlace && !IsNear(*static_cast<const FVector*>(value)) ? OutOfReach : fault;
		}
		if (const FArrayProperty* const list = CastField<FArrayProperty>(&argument))
		{
			const FScriptArrayHelper entries(list, value);
			NumEntriesLeft -= entries.Num();
			const TCHAR* fault = NumEntriesLeft >= 0 ? nullptr : TEXT("a list is too long");
			// Bytes are not checked one by one, because every value is valid.
			const int32 count = list->Inner->GetClass() == FByteProperty::StaticClass() ? 0 : entries.Num();
			for (int32 index = 0; index < count && !fault; ++index)
			{
				fault = FindFaultIn(*list->Inner, entries.GetRawPtr(index));
			}
			return fault;
		}
		if (const FMapProperty* const map = CastField<FMapProperty>(&argument))
		{
			const FScriptMapHelper entries(map, value);
			NumEntriesLeft -= entries.Num();
			const TCHAR* fault = NumEntriesLeft >= 0 ? nullptr : TEXT("a list is too long");
			for (int32 index = 0; index < entries.GetMaxIndex() && !fault; ++index)
			{
				if (entries.IsValidIndex(index))
				{
					fault = FindFaultIn(*map->KeyProp, entries.GetKeyPtr(index));
					fault = fault ? fault : FindFaultIn(*map->ValueProp, entries.GetValuePtr(index));
				}
			}
			return fault;
		}
		if (const FObjectPropertyBase* const reference = CastField<FObjectPropertyBase>(&argument))
		{
			return FindFaultIn(reference->GetObjectPropertyValue(value));
		}
		// A TSet or TScriptInterface could contain objects that are out of reach.
		return argument.IsA<FBoolProperty>() || argument.IsA<FNameProperty>()
				   ? nullptr
				   : TEXT("an argument has a type that is not checked");
	}

	static bool IsKnown(const UEnum& choices, const FNumericProperty& number, const void* value)
	{
		// The last entry only marks the end.
		const int64 end = choices.GetValueByIndex(choices.NumEnums() - 1);
		const auto isChoice = [&choices, end](int64 entry) { return entry != end && choices.IsValidEnumValue(entry); };
		return isChoice(number.GetSignedIntPropertyValue(value)) || isChoice(int64(number.GetUnsignedIntPropertyValue(value)));
	}

	const TCHAR* FindFaultIn(UObject* object) const
	{
		AActor* const actor = !object || object->IsA<AActor>() ? Cast<AActor>(object) : object->GetTypedOuter<AActor>();
		// Accepts null and objects outside of actors, such as classes. The called function has to check for null itself.
		if (!IsValid(actor))
		{
			return nullptr;
		}
		for (const AActor* owner = actor; owner; owner = owner->GetOwner())
		{
			if (owner == Body || owner == Sender.GetPawn() || owner == &Sender || owner == Sender.PlayerState)
			{
				return nullptr;
			}
			if (owner->IsA<AQPCharacterPlayer>() || owner->IsA<AController>() || owner->IsA<APlayerState>())
			{
				if (!Call.mAllowsAnyPlayer)
				{
					return TEXT("it belongs to another player");
				}
				break;
			}
			if (owner->IsA<APawn>())
			{
				// This owner is a vehicle. Vehicles do not belong to their drivers, so only the distance is checked.
				break;
			}
		}
		return IsInReach(*actor) ? nullptr : TEXT("it is out of reach");
	}

	bool IsNear(const FVector& place) const
	{
		return Body && FVector::DistSquared(Body->GetActorLocation(), place) <= FMath::Square(Call.mMaxDistance);
	}

	bool IsInReach(const AActor& actor) const
	{
		if (Call.mAllowsAfar || actor.IsA<APlayerState>())
		{
			return true;
		}
		const AQPBuildGun* const gun = Body && Call.mAllowsBuildGun ? Body->GetBuildGun() : nullptr;
		return gun ? gun->CouldReach(actor) : Body && Body->CanReach(&actor);
	}

	const FServerCall& Call;
	AQPPlayerControllerBase& Sender;
	AQPCharacterPlayer* const Body;
	int32 NumEntriesLeft;
};

/** Shortest time between two log lines, and between two notices to the player, in seconds. */
static constexpr double SecondsBetween = 5.;

static void TellRefusal(AQPPlayerControllerBase& sender, const UFunction& function, const TCHAR* fault)
{
	FServerCallLedger& ledger = sender.GetServerCallLedger();
	const double now = sender.GetWorld()->GetRealTimeSeconds();
	++ledger.NumRefused;
	if (now >= ledger.NextTold)
	{
		const FString name = sender.PlayerState ? sender.PlayerState->GetPlayerName() : sender.GetName();
		UE_LOG(LogGame, Warning, TEXT("Refused %s from %s: %s (%lld refused since the last such line)"), *function.GetName(),
			*name, fault, ledger.NumRefused - Exchange(ledger.NumTold, ledger.NumRefused));
		ledger.NextTold = now + SecondsBetween;
	}
}

/** Tells the player that calls were refused because there were too many. This also happens to players who press keys quickly. */
static void TellHurry(AQPPlayerControllerBase& sender)
{
	FServerCallLedger& ledger = sender.GetServerCallLedger();
	const double now = sender.GetWorld()->GetRealTimeSeconds();
	if (now >= ledger.NextNotice)
	{
		AQPChatManager::TellPlayer(
			&sender, FText::FromStringTable(TEXT("Menus_UI"), TEXT("Players/Messages/TooOften")).ToString());
		ledger.NextNotice = now + SecondsBetween;
	}
}

bool FServerCall::Admit(AQPPlayerControllerBase& sender, const UFunction& function, const void* parameters)
{
	const TCHAR* const fault = FInspector(Find(function), sender).FindFault(function, parameters);
	if (fault && fault != OutOfReach)
	{
		TellRefusal(sender, function, fault);
	}
	if (fault == TooOften)
	{
		TellHurry(sender);
	}
	return !fault;
}
