#include "Online/Server/QPRequestManagerRegistry.h"

FQPRequestManagerRegistry& FQPRequestManagerRegistry::Get()
{
	static FQPRequestManagerRegistry registry;
	return registry;
}

void FQPRequestManagerRegistry::ProcessPendingRegistrations()
{
	TArray<FQPRequestHandlerFunctionDefinition> handlers;
	TArray<FQPRequestEmitterFunctionDefinition> emitters;
	for (const FRegistrationFunction& registration : PendingRegistrations)
	{
		registration(handlers, emitters);
	}
	for (const FQPRequestHandlerFunctionDefinition& handler : handlers)
	{
		HandlerDefinitions.Add(handler.Function, handler);
	}
	for (const FQPRequestEmitterFunctionDefinition& emitter : emitters)
	{
		EmitterDefinitions.Add(emitter.Function, emitter);
	}
}

template <typename Definition>
static bool Find(const TMap<const UFunction*, Definition>& definitions, const UFunction* function, Definition& out_definition)
{
	const Definition* const known = definitions.Find(function);
	if (known)
	{
		out_definition = *known;
	}
	return known != nullptr;
}

bool FQPRequestManagerRegistry::FindHandlerDefinitionForFunction(
	const UFunction* function, FQPRequestHandlerFunctionDefinition& out_definition)
{
	ProcessPendingRegistrations();
	return Find(HandlerDefinitions, function, out_definition);
}

bool FQPRequestManagerRegistry::FindEmitterDefinitionForFunction(
	const UFunction* function, FQPRequestEmitterFunctionDefinition& out_definition)
{
	ProcessPendingRegistrations();
	return Find(EmitterDefinitions, function, out_definition);
}
