#include "HAL/ConsoleVariable.h"
#include "HAL/IConsoleManager.h"

#include "Containers/Map.h"
#include "Core/TestHooks.h"
#include "Logging/LogMacros.h"
#include "Misc/AssertionMacros.h"
#include "Misc/ConfigUtilities.h"
#include "Misc/OutputDevice.h"
#include "Misc/Parse.h"
#include "Misc/ScopeLock.h"
#include "Misc/ScopeRWLock.h"

DEFINE_LOG_CATEGORY_STATIC(LogConsole, Log, All);

FString TConsoleVariableData<FString>::GetValueOnAnyThread() const
{
	FScopeLock lock(&Section);
	return Value;
}

void TConsoleVariableData<FString>::SetValue(const FString& value)
{
	FScopeLock lock(&Section);
	Value = value;
}

void IConsoleVariable::Set(int32 value, EConsoleVariableFlags setBy)
{
	Set(*FString::FromInt(value), setBy);
}

void IConsoleVariable::Set(float value, EConsoleVariableFlags setBy)
{
	// With nine digits, the text can be converted back to exactly the same float.
	Set(*FString::Printf(TEXT("%.9g"), value), setBy);
}

namespace
{
	/** True if a variable has changed since the sinks were last called. Initially true, to report the initial values. */
	TAtomic<bool> HaveVariablesChanged = true;

	class FConsoleCommand final : public IConsoleCommand
	{
	public:
		FConsoleCommand(const TCHAR* name, const TCHAR* help, uint32 flags,
			const FConsoleCommandWithWorldArgsAndOutputDeviceDelegate& command)
			: Name(name), Help(help), Flags(flags), Command(command)
		{
		}

		const TCHAR* GetName() const override { return *Name; }
		const TCHAR* GetHelp() const override { return *Help; }
		EConsoleVariableFlags GetFlags() const override { return EConsoleVariableFlags(Flags); }
		void Execute(const TArray<FString>& arguments, UWorld* world, FOutputDevice& output) override
		{
			Command.ExecuteIfBound(arguments, world, output);
		}

	private:
		const FString Name;
		const FString Help;
		const uint32 Flags;
		const FConsoleCommandWithWorldArgsAndOutputDeviceDelegate Command;
	};

	class FConsoleManager final : public IConsoleManager
	{
	public:
		IConsoleVariable* RegisterConsoleVariable(const TCHAR* name, bool value, const TCHAR* help, uint32 flags) override
		{
			return RegisterValue(name, value, help, flags);
		}
		IConsoleVariable* RegisterConsoleVariable(const TCHAR* name, int32 value, const TCHAR* help, uint32 flags) override
		{
			return RegisterValue(name, value, help, flags);
		}
		IConsoleVariable* RegisterConsoleVariable(const TCHAR* name, float value, const TCHAR* help, uint32 flags) override
		{
			return RegisterValue(name, value, help, flags);
		}
		IConsoleVariable* RegisterConsoleVariable(
			const TCHAR* name, const FString& value, const TCHAR* help, uint32 flags) override
		{
			return RegisterValue(name, value, help, flags);
		}

		IConsoleVariable* RegisterConsoleVariableRef(const TCHAR* name, bool& value, const TCHAR* help, uint32 flags) override
		{
			return RegisterReference(name, value, help, flags);
		}
		IConsoleVariable* RegisterConsoleVariableRef(const TCHAR* name, int32& value, const TCHAR* help, uint32 flags) override
		{
			return RegisterReference(name, value, help, flags);
		}
		IConsoleVariable* RegisterConsoleVariableRef(const TCHAR* name, float& value, const TCHAR* help, uint32 flags) override
		{
			return RegisterReference(name, value, help, flags);
		}
		IConsoleVariable* RegisterConsoleVariableRef(const TCHAR* name, FString& value, const TCHAR* help, uint32 flags) override
		{
			return RegisterReference(name, value, help, flags);
		}

		IConsoleCommand* RegisterConsoleCommand(const TCHAR* name, const TCHAR* help,
			const FConsoleCommandWithWorldArgsAndOutputDeviceDelegate& command, uint32 flags) override
		{
			FWriteScopeLock lock(Lock);
			FConsoleCommand* Target = Add<FConsoleCommand>(name, help, flags, command);
			check(Target);
			return Target;
		}

		void UnregisterConsoleObject(IConsoleObject* object) override
		{
			FWriteScopeLock lock(Lock);
			FEntry* entry = Entries.Find(object->GetName());
			if (entry && entry->Object == object && --entry->NumUsers == 0)
			{
				Entries.Remove(object->GetName());
				if (IConsoleVariable* variable = object->AsVariable())
				{
					static_cast<FConsoleVariableBase*>(variable)->ReleaseOwner();
				}
			}
		}

		IConsoleVariable* FindConsoleVariable(const TCHAR* name, bool trackFrequentCalls) const override
		{
			IConsoleObject* object = FindConsoleObject(name, trackFrequentCalls);
			return object ? object->AsVariable() : nullptr;
		}

		IConsoleObject* FindConsoleObject(const TCHAR* name, bool trackFrequentCalls) const override
		{
			FReadScopeLock lock(Lock);
			const FStringView key(name);
			const FEntry* entry = Entries.FindByHash(GetTypeHash(key), key);
			return entry ? entry->Object : nullptr;
		}

		void ForEachConsoleObjectThatStartsWith(const FConsoleObjectVisitor& visitor, const TCHAR* prefix) const override
		{
			TArray<IConsoleObject*> found;
			{
				FReadScopeLock lock(Lock);
				for (const TPair<FString, FEntry>& entry : Entries)
				{
					if (entry.Key.StartsWith(prefix))
					{
						found.Add(entry.Value.Object);
					}
				}
			}
			found.Sort(
				[](const IConsoleObject& a, const IConsoleObject& b) { return FCString::Stricmp(a.GetName(), b.GetName()) < 0; });
			for (IConsoleObject* object : found)
			{
				visitor.ExecuteIfBound(object->GetName(), object);
			}
		}

		FConsoleVariableSinkHandle RegisterConsoleVariableSink_Handle(const FConsoleCommandDelegate& sink) override
		{
			return Sinks.Add(sink);
		}
		void UnregisterConsoleVariableSink_Handle(FConsoleVariableSinkHandle handle) override { Sinks.Remove(handle); }
		void CallAllConsoleVariableSinks() override
		{
			// If a sink changes variables, the sinks are called again in the next frame.
			if (HaveVariablesChanged.Exchange(false))
			{
				Sinks.Broadcast();
			}
		}

		bool ProcessUserConsoleInput(const TCHAR* input, FOutputDevice& output, UWorld* world) override;
		void SetCheatsAllowed(bool allowed) override { AreCheatsAllowed = allowed; }

		void Reset()
		{
			AreCheatsAllowed = true;
			TArray<IConsoleObject*> objects;
			{
				FReadScopeLock lock(Lock);
				objects = Objects;
			}
			for (IConsoleObject* object : objects)
			{
				if (IConsoleVariable* variable = object->AsVariable())
				{
					static_cast<FConsoleVariableBase*>(variable)->Reset();
				}
			}
		}

	private:
		struct FEntry
		{
			IConsoleObject* Object;
			int32 NumUsers;
		};

		/** Returns null if the name is already registered. The object is never deleted, because callers may keep pointers to it. */
		template <typename T, typename... Args>
		T* Add(const TCHAR* name, Args&&... args)
		{
			if (Entries.Contains(name))
			{
				return nullptr;
			}
			T* object = new T(name, static_cast<Args&&>(args)...);
			Entries.Add(name, {object, 1});
			Objects.Add(object);
			return object;
		}

		template <typename T>
		IConsoleVariable* RegisterValue(const TCHAR* name, const T& value, const TCHAR* help, uint32 flags)
		{
			IConsoleVariable* Target;
			{
				FWriteScopeLock lock(Lock);
				FEntry* entry = Entries.Find(name);
				if (!entry)
				{
					return Add<TConsoleVariable<T>>(name, value, nullptr, help, flags);
				}
				Target = entry->Object->AsVariable();
				check(Target && Target->AsVariableOf<T>());
				entry->NumUsers++;
			}
			UE_LOG(
				LogConsole, Warning, TEXT("%s is registered more than once. All registrations share the first variable"), name);
			return Target;
		}

		template <typename T>
		IConsoleVariable* RegisterReference(const TCHAR* name, T& value, const TCHAR* help, uint32 flags)
		{
			FWriteScopeLock lock(Lock);
			IConsoleVariable* Target = Add<TConsoleVariable<T>>(name, value, &value, help, flags);
			check(Target);
			return Target;
		}

		mutable FRWLock Lock;
		TMap<FString, FEntry> Entries;
		/** All objects that were registered at any time. */
		TArray<IConsoleObject*> Objects;
		TMulticastDelegate<void()> Sinks;
		bool AreCheatsAllowed = true;
	};

	FConsoleManager& GetConsoleManager()
	{
		// Never destroyed, because global objects in all libraries unregister their variables when the process exits.
		static FConsoleManager& Singleton = *new FConsoleManager;
		return Singleton;
	}
}

IConsoleManager& IConsoleManager::Get()
{
	return GetConsoleManager();
}

IConsoleCommand* IConsoleManager::RegisterConsoleCommand(
	const TCHAR* name, const TCHAR* help, const FConsoleCommandDelegate& command, uint32 flags)
{
	const auto run = [command](const TArray<FString>&, UWorld*, FOutputDevice&) { command.ExecuteIfBound(); };
	return RegisterConsoleCommand(name, help, FConsoleCommandWithWorldArgsAndOutputDeviceDelegate::CreateLambda(run), flags);
}

IConsoleCommand* IConsoleManager::RegisterConsoleCommand(
	const TCHAR* name, const TCHAR* help, const FConsoleCommandWithArgsDelegate& command, uint32 flags)
{
	const auto run = [command](const TArray<FString>& arguments, UWorld*, FOutputDevice&) { command.ExecuteIfBound(arguments); };
	return RegisterConsoleCommand(name, help, FConsoleCommandWithWorldArgsAndOutputDeviceDelegate::CreateLambda(run), flags);
}

IConsoleCommand* IConsoleManager::RegisterConsoleCommand(
	const TCHAR* name, const TCHAR* help, const FConsoleCommandWithWorldDelegate& command, uint32 flags)
{
	const auto run = [command](const TArray<FString>&, UWorld* world, FOutputDevice&) { command.ExecuteIfBound(world); };
	return RegisterConsoleCommand(name, help, FConsoleCommandWithWorldArgsAndOutputDeviceDelegate::CreateLambda(run), flags);
}

IConsoleCommand* IConsoleManager::RegisterConsoleCommand(
	const TCHAR* name, const TCHAR* help, const FConsoleCommandWithWorldAndArgsDelegate& command, uint32 flags)
{
	const auto run = [command](const TArray<FString>& arguments, UWorld* world, FOutputDevice&)
	{ command.ExecuteIfBound(arguments, world); };
	return RegisterConsoleCommand(name, help, FConsoleCommandWithWorldArgsAndOutputDeviceDelegate::CreateLambda(run), flags);
}

void FConsoleVariableBase::Set(const TCHAR* value, EConsoleVariableFlags setBy)
{
	const uint32 flags = Flags;
	const uint32 current = flags & ECVF_SetByMask;
	const uint32 asked = setBy & ECVF_SetByMask;
	const uint32 priority = asked == ECVF_SetByMask ? current : asked;
	if (priority < current)
	{
		UE_LOG(
			LogConsole, Log, TEXT("%s was not set to \"%s\", because its current value has a higher priority"), GetName(), value);
		return;
	}
	Flags = (flags & ~ECVF_SetByMask) | priority;
	if (SetFromText(value))
	{
		TellOfChange();
	}
}

void FConsoleVariableBase::Reset()
{
	Flags &= ~ECVF_SetByMask;
	if (SetToDefault())
	{
		TellOfChange();
	}
}

void FConsoleVariableBase::TellOfChange()
{
	HaveVariablesChanged = true;
	OwnersCallback.ExecuteIfBound(this);
	OnChanged.Broadcast(this);
}

bool FConsoleManager::ProcessUserConsoleInput(const TCHAR* input, FOutputDevice& output, UWorld* world)
{
	FString name;
	IConsoleObject* object = FParse::Token(input, name, false) ? FindConsoleObject(*name, false) : nullptr;
	if (!object)
	{
		return false;
	}
	const FString rest = FString(input).TrimStartAndEnd();
	if (object->TestFlags(ECVF_Cheat) && !AreCheatsAllowed && !(object->AsVariable() && rest.IsEmpty()))
	{
		output.Logf(ELogVerbosity::Warning, TEXT("%s is a cheat, and cheats are not allowed in this game"), object->GetName());
		return true;
	}

	const TCHAR* text = *rest;
	if (IConsoleCommand* command = object->AsCommand())
	{
		TArray<FString> arguments;
		const TCHAR* start = text;
		for (FString argument; FParse::Token(text, argument, false); start = text)
		{
			arguments.Add(
				command->TestFlags(ECVF_KeepQuotes) ? FString(FStringView(start, int32(text - start))).TrimStart() : argument);
		}
		command->Execute(arguments, world, output);
		return true;
	}

	IConsoleVariable* variable = object->AsVariable();
	if (!rest.IsEmpty())
	{
		if (variable->TestFlags(ECVF_ReadOnly))
		{
			output.Logf(ELogVerbosity::Warning, TEXT("%s cannot be changed"), variable->GetName());
			return true;
		}
		const FString value = *text == TEXT('"') ? FParse::Token(text, false) : rest;
		variable->Set(variable->IsVariableString() ? *value : UE::ConfigUtilities::ConvertValueFromHumanFriendlyValue(*value),
			ECVF_SetByConsole);
	}
	output.Logf(TEXT("%s = \"%s\""), variable->GetName(), *variable->GetString());
	return true;
}

void TestHooks::ResetConsole()
{
	GetConsoleManager().Reset();
}
