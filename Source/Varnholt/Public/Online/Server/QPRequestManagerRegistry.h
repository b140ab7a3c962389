#pragma once

#include "Containers/Map.h"
#include "Containers/String.h"
#include "Online/QPPrivilegeLevel.h"
#include "Templates/Function.h"

class FProperty;
class UFunction;

/** A function that the server's interface calls when somebody asks for it. */
struct FQPRequestHandlerFunctionDefinition
{
	/** Whether somebody with that right may ask. Rights are no order: each is named. */
	bool IsAllowedFor(EPrivilegeLevel level) const { return AllowedLevels & 1ull << uint8(level); }

	const UFunction* Function = nullptr;
	/** How it is called from outside. */
	FString Name;
	FString Description;
	/** A bit for each EPrivilegeLevel. */
	uint64 AllowedLevels = 0;
	/** Bytes. */
	uint64 MaxPayloadSize = 0;
};

/** A function that asks another server when it is called. */
struct FQPRequestEmitterFunctionDefinition
{
	const UFunction* Function = nullptr;
	double TimeoutSeconds = 0.0;
	FString Name;
	/** "GET" or "POST". */
	FString Verb;
	/** What it sends along. */
	TArray<const FProperty*> Parameters;
};

/**
 * Knows what a server can be asked and what it asks, by the functions that do it.
 *
 * Modules announce theirs with a global FQPRequestIORegistrar. Looking something up writes the tables: game thread only, and only
 * for whoever has shown who they are.
 */
class VARNHOLT_API FQPRequestManagerRegistry
{
public:
	using FRegistrationFunction =
		TFunction<void(TArray<FQPRequestHandlerFunctionDefinition>&, TArray<FQPRequestEmitterFunctionDefinition>&)>;

	static FQPRequestManagerRegistry& Get();

	void AddPendingRegistration(FRegistrationFunction registration) { PendingRegistrations.Add(MoveTemp(registration)); }
	/** Asks all who have announced themselves, each time: functions may have moved since. */
	void ProcessPendingRegistrations();

	// False, with the output untouched, for a function that nobody has announced.

	bool FindHandlerDefinitionForFunction(const UFunction* function, FQPRequestHandlerFunctionDefinition& out_definition);
	bool FindEmitterDefinitionForFunction(const UFunction* function, FQPRequestEmitterFunctionDefinition& out_definition);

private:
	TMap<const UFunction*, FQPRequestHandlerFunctionDefinition> HandlerDefinitions;
	TMap<const UFunction*, FQPRequestEmitterFunctionDefinition> EmitterDefinitions;
	TArray<FRegistrationFunction> PendingRegistrations;
};

/** A global object of this kind announces functions. */
struct FQPRequestIORegistrar
{
	explicit FQPRequestIORegistrar(FQPRequestManagerRegistry::FRegistrationFunction registration)
	{
		FQPRequestManagerRegistry::Get().AddPendingRegistration(MoveTemp(registration));
	}
};
