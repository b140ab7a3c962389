#include "RemoteCalls.h"

#include "ClientLine.h"
#include "Engine/NetConnection.h"
#include "Engine/NetDriver.h"
#include "Engine/PackageMapClient.h"
#include "GameFramework/PlayerController.h"
#include "Logging/LogBudget.h"
#include "NetGUIDCache.h"
#include "RepValue.h"
#include "UObject/Property.h"
#include "UObject/ScriptCalls.h"
#include "UObject/StructOnScope.h"

namespace
{
	/** Returns the remote functions of an object's native class. Their order is the same on server and clients. */
	const TArray<UFunction*>& GetTravelling(const UObject* object)
	{
		static auto* const known = new TMap<const UClass*, TArray<UFunction*>>;
		const UClass* const type = GetParentNativeClass(object->GetClass());
		if (const TArray<UFunction*>* const functions = known->Find(type))
		{
			return *functions;
		}
		TArray<UFunction*> functions;
		for (const UStruct* declaring = type; declaring; declaring = declaring->GetSuperStruct())
		{
			for (UField* field = declaring->Children; field; field = field->Next)
			{
				UFunction* const function = Cast<UFunction>(field);
				if (function && function->HasAnyFunctionFlags(FUNC_Net))
				{
					functions.Add(function);
				}
			}
		}
		return known->Add(type, MoveTemp(functions));
	}

	template <typename Do>
	void ForEachArgument(const UFunction* function, Do&& serialize)
	{
		for (TFieldIterator<FProperty> parameter(function); parameter; ++parameter)
		{
			if (!parameter->HasAnyPropertyFlags(CPF_ReturnParm | CPF_RepSkip))
			{
				serialize(**parameter);
			}
		}
	}
}

AActor* UE::Net::GetActorOf(UObject* object)
{
	AActor* const actor = Cast<AActor>(object);
	return actor || !object ? actor : object->GetTypedOuter<AActor>();
}

bool UE::Net::WriteCall(FNetBitWriter& out, UObject* target, const UFunction* function, void* parameters)
{
	const TArray<UFunction*>& functions = GetTravelling(target);
	uint32 number = uint32(functions.IndexOfByKey(function));
	checkf(number < uint32(functions.Num()), TEXT("%s does not travel."), *function->GetPathName());
	UPackageMap* const map = out.PackageMap;
	map->SerializeObject(out, nullptr, target);
	out.SerializeInt(number, uint32(functions.Num()));
	bool isWhole = true;
	ForEachArgument(function, [&](const FProperty& argument)
		{ isWhole = isWhole && argument.NetSerializeItem(out, map, argument.ContainerPtrToValuePtr<void>(parameters)); });
	return isWhole && !out.IsError();
}

bool UE::Net::ReceiveCall(FNetBitReader& in, UNetConnection& from)
{
	UObject* target = nullptr;
	in.PackageMap->SerializeObject(in, nullptr, target);
	if (in.IsError() || !IsValid(target))
	{
		return !in.IsError();
	}
	const AActor* const actor = GetActorOf(target);
	const bool isServer = from.GetDriver()->IsServer();
	// Decides only by the server's own data whether the client owns the actor. Data from the client could be forged.
	if (isServer && (!actor || actor->GetNetConnection() != &from))
	{
		UE_LOG(
			LogNet, Verbose, TEXT("%s calls %s, which it does not own"), *from.LowLevelGetRemoteAddress(), *GetNameSafe(target));
		return true;
	}
	if (!isServer && !static_cast<UPackageMapClient*>(in.PackageMap)->GetCache().IsInGame(target))
	{
		return true;
	}

	const TArray<UFunction*>& functions = GetTravelling(target);
	uint32 number = 0;
	in.SerializeInt(number, uint32(functions.Num()));
	if (in.IsError() || number >= uint32(functions.Num()))
	{
		return false;
	}
	UFunction* const function = functions[int32(number)];
	if (isServer != function->HasAnyFunctionFlags(FUNC_NetServer))
	{
		return false;
	}
	FStructOnScope parameters(function);
	ForEachArgument(function,
		[&](const FProperty& argument)
		{
			if (!in.IsError())
			{
				void* const value = argument.ContainerPtrToValuePtr<void>(parameters.GetStructMemory());
				argument.NetSerializeItem(in, in.PackageMap, value);
				isServer ? void() : ReplaceInfinite(argument, value);
			}
		});
	if (in.IsError())
	{
		return false;
	}
	if (isServer && !(from.PlayerController && from.PlayerController->MayCall(*function, parameters.GetStructMemory())))
	{
		return true;
	}
	RPC_ResetLastFailedReason();
	{
		const FScopedLogBudget budget(isServer ? &static_cast<FClientLine&>(from.GetLine()).GetCallLog() : nullptr);
		target->ProcessEvent(function, parameters.GetStructMemory());
	}
	if (const TCHAR* const refusal = isServer ? RPC_GetLastFailedReason() : nullptr)
	{
		UE_LOG(
			LogNet, Error, TEXT("%s refused a call from %s, which was disconnected"), refusal, *from.LowLevelGetRemoteAddress());
		from.Close(ENetCloseResult::Unreadable, TEXT("A call was refused"));
	}
	return true;
}
