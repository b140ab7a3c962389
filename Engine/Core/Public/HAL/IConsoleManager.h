#pragma once

#include "Containers/Array.h"
#include "Containers/String.h"
#include "Delegates/Delegate.h"
#include "HAL/CriticalSection.h"
#include "Templates/Atomic.h"

class FOutputDevice;
class IConsoleCommand;
class IConsoleVariable;
class UWorld;

/** What a console object is, in the lower bits, and who set a variable last, in the top eight. */
enum EConsoleVariableFlags : uint32
{
	ECVF_Default = 0x0,
	/** Console input changes it only where cheats are allowed. */
	ECVF_Cheat = 0x1,
	/** Console input never changes it. */
	ECVF_ReadOnly = 0x4,
	ECVF_RenderThreadSafe = 0x20,
	ECVF_Scalability = 0x40,
	/** Changing it applies a preset of other variables. */
	ECVF_ScalabilityGroup = 0x80,

	/**
	 * Who set the value last. A setter with a lower priority is refused, an equal one is taken.
	 * Given as a setter, the mask itself stands for the variable's own current priority.
	 */
	ECVF_SetByMask = 0xff000000,
	ECVF_SetByConstructor = 0x00000000,
	ECVF_SetByScalability = 0x01000000,
	ECVF_SetByGameSetting = 0x02000000,
	ECVF_SetByProjectSetting = 0x03000000,
	ECVF_SetBySystemSettingsIni = 0x04000000,
	ECVF_SetByDeviceProfile = 0x05000000,
	ECVF_SetByGameOverride = 0x06000000,
	ECVF_SetByConsoleVariablesIni = 0x07000000,
	ECVF_SetByCommandline = 0x08000000,
	ECVF_SetByCode = 0x09000000,
	ECVF_SetByConsole = 0x0a000000,
};

using FConsoleVariableDelegate = TDelegate<void(IConsoleVariable*)>;
using FConsoleVariableMulticastDelegate = TMulticastDelegate<void(IConsoleVariable*)>;
using FConsoleCommandDelegate = TDelegate<void()>;
using FConsoleCommandWithArgsDelegate = TDelegate<void(const TArray<FString>&)>;
/** The world is that of the console which ran the command: null before there is one. */
using FConsoleCommandWithWorldDelegate = TDelegate<void(UWorld*)>;
using FConsoleCommandWithWorldAndArgsDelegate = TDelegate<void(const TArray<FString>&, UWorld*)>;
using FConsoleCommandWithWorldArgsAndOutputDeviceDelegate = TDelegate<void(const TArray<FString>&, UWorld*, FOutputDevice&)>;

/** Something the console knows by name: a variable or a command. Objects stay valid until the process ends. */
class IConsoleObject
{
public:
	virtual const TCHAR* GetName() const = 0;
	virtual const TCHAR* GetHelp() const = 0;
	virtual EConsoleVariableFlags GetFlags() const = 0;
	bool TestFlags(EConsoleVariableFlags flags) const { return (GetFlags() & flags) != 0; }

	/** Null for a command. */
	virtual IConsoleVariable* AsVariable() { return nullptr; }
	/** Null for a variable. */
	virtual IConsoleCommand* AsCommand() { return nullptr; }

protected:
	virtual ~IConsoleObject() = default;
};

/** Where a variable keeps a value that every thread reads without a lock. */
template <typename T>
class TConsoleVariableData
{
public:
	explicit TConsoleVariableData(T value) : Value(value) {}
	TConsoleVariableData(const TConsoleVariableData&) = delete;
	TConsoleVariableData& operator=(const TConsoleVariableData&) = delete;

	FORCEINLINE T GetValueOnAnyThread() const { return Value.Load(EMemoryOrder::Relaxed); }
	FORCEINLINE T GetValueOnGameThread() const { return GetValueOnAnyThread(); }
	void SetValue(T value) { Value.Store(value, EMemoryOrder::Relaxed); }

private:
	TAtomic<T> Value;
};

/** Texts are copied under a lock. */
template <>
class ENGINE_API TConsoleVariableData<FString>
{
public:
	explicit TConsoleVariableData(const FString& value) : Value(value) {}
	TConsoleVariableData(const TConsoleVariableData&) = delete;
	TConsoleVariableData& operator=(const TConsoleVariableData&) = delete;

	FString GetValueOnAnyThread() const;
	FString GetValueOnGameThread() const { return GetValueOnAnyThread(); }
	void SetValue(const FString& value);

private:
	mutable FCriticalSection Section;
	FString Value;
};

/** A setting that the console, configuration files and code change by name. Any thread reads it; the game thread sets it. */
class IConsoleVariable : public IConsoleObject
{
public:
	virtual bool IsVariableBool() const { return false; }
	virtual bool IsVariableInt() const { return false; }
	virtual bool IsVariableFloat() const { return false; }
	virtual bool IsVariableString() const { return false; }

	virtual bool GetBool() const = 0;
	virtual int32 GetInt() const = 0;
	virtual float GetFloat() const = 0;
	virtual FString GetString() const = 0;
	/** The value it was registered with, as text. */
	virtual FString GetDefaultValue() const = 0;

	/** The value's own place, for those who read it often. Null for another kind, and when it stays in a plain variable. */
	virtual TConsoleVariableData<bool>* AsVariableBool() { return nullptr; }
	virtual TConsoleVariableData<int32>* AsVariableInt() { return nullptr; }
	virtual TConsoleVariableData<float>* AsVariableFloat() { return nullptr; }
	virtual TConsoleVariableData<FString>* AsVariableString() { return nullptr; }
	/** By the type, for templates. */
	template <typename T>
	TConsoleVariableData<T>* AsVariableOf()
	{
		if constexpr (std::is_same_v<T, bool>)
		{
			return AsVariableBool();
		}
		else if constexpr (std::is_same_v<T, int32>)
		{
			return AsVariableInt();
		}
		else if constexpr (std::is_same_v<T, float>)
		{
			return AsVariableFloat();
		}
		else
		{
			return AsVariableString();
		}
	}

	/** Sets the value unless someone of higher priority did. Listeners hear of it at once, sinks once in this frame. */
	virtual void Set(const TCHAR* value, EConsoleVariableFlags setBy = ECVF_SetByCode) = 0;
	void Set(bool value, EConsoleVariableFlags setBy = ECVF_SetByCode) { Set(value ? TEXT("1") : TEXT("0"), setBy); }
	ENGINE_API void Set(int32 value, EConsoleVariableFlags setBy = ECVF_SetByCode);
	ENGINE_API void Set(float value, EConsoleVariableFlags setBy = ECVF_SetByCode);

	/** Replaces the one callback of the variable's owner. */
	virtual void SetOnChangedCallback(const FConsoleVariableDelegate& callback) = 0;
	/** For everybody else who wants to hear of a change. */
	virtual FConsoleVariableMulticastDelegate& OnChangedDelegate() = 0;

	IConsoleVariable* AsVariable() final { return this; }
};

class IConsoleCommand : public IConsoleObject
{
public:
	virtual void Execute(const TArray<FString>& arguments, UWorld* world, FOutputDevice& output) = 0;

	IConsoleCommand* AsCommand() final { return this; }
};

using FConsoleObjectVisitor = TDelegate<void(const TCHAR* name, IConsoleObject*)>;
using FConsoleVariableSinkHandle = FDelegateHandle;

/**
 * Knows all variables and commands by name, in any letter case.
 *
 * Global objects register with it before main runs. Registering and looking up are open to any thread; setting variables,
 * commands and sinks belong to the game thread.
 */
class IConsoleManager
{
public:
	/** Made on first use, and there until the process ends. */
	ENGINE_API static IConsoleManager& Get();

	/**
	 * The manager keeps the value. Whoever registers a name again shares the first variable, with a warning.
	 * A name that stands for something of another kind is fatal.
	 */
	virtual IConsoleVariable* RegisterConsoleVariable(
		const TCHAR* name, bool defaultValue, const TCHAR* help, uint32 flags = ECVF_Default) = 0;
	virtual IConsoleVariable* RegisterConsoleVariable(
		const TCHAR* name, int32 defaultValue, const TCHAR* help, uint32 flags = ECVF_Default) = 0;
	virtual IConsoleVariable* RegisterConsoleVariable(
		const TCHAR* name, float defaultValue, const TCHAR* help, uint32 flags = ECVF_Default) = 0;
	virtual IConsoleVariable* RegisterConsoleVariable(
		const TCHAR* name, const FString& defaultValue, const TCHAR* help, uint32 flags = ECVF_Default) = 0;
	IConsoleVariable* RegisterConsoleVariable(
		const TCHAR* name, const TCHAR* defaultValue, const TCHAR* help, uint32 flags = ECVF_Default)
	{
		return RegisterConsoleVariable(name, FString(defaultValue), help, flags);
	}

	/** The value stays in the caller's own variable, which must outlive the registration. Such names are not shared. */
	virtual IConsoleVariable* RegisterConsoleVariableRef(
		const TCHAR* name, bool& value, const TCHAR* help, uint32 flags = ECVF_Default) = 0;
	virtual IConsoleVariable* RegisterConsoleVariableRef(
		const TCHAR* name, int32& value, const TCHAR* help, uint32 flags = ECVF_Default) = 0;
	virtual IConsoleVariable* RegisterConsoleVariableRef(
		const TCHAR* name, float& value, const TCHAR* help, uint32 flags = ECVF_Default) = 0;
	virtual IConsoleVariable* RegisterConsoleVariableRef(
		const TCHAR* name, FString& value, const TCHAR* help, uint32 flags = ECVF_Default) = 0;

	virtual IConsoleCommand* RegisterConsoleCommand(const TCHAR* name, const TCHAR* help,
		const FConsoleCommandWithWorldArgsAndOutputDeviceDelegate& command, uint32 flags = ECVF_Default) = 0;
	ENGINE_API IConsoleCommand* RegisterConsoleCommand(
		const TCHAR* name, const TCHAR* help, const FConsoleCommandDelegate& command, uint32 flags = ECVF_Default);
	ENGINE_API IConsoleCommand* RegisterConsoleCommand(
		const TCHAR* name, const TCHAR* help, const FConsoleCommandWithArgsDelegate& command, uint32 flags = ECVF_Default);
	ENGINE_API IConsoleCommand* RegisterConsoleCommand(
		const TCHAR* name, const TCHAR* help, const FConsoleCommandWithWorldDelegate& command, uint32 flags = ECVF_Default);
	ENGINE_API IConsoleCommand* RegisterConsoleCommand(const TCHAR* name, const TCHAR* help,
		const FConsoleCommandWithWorldAndArgsDelegate& command, uint32 flags = ECVF_Default);

	/** Takes the name away once everyone who registered it has done so. Pointers to the object stay usable. */
	virtual void UnregisterConsoleObject(IConsoleObject* object) = 0;

	/** Null when there is none. Callers may keep the pointer for good. */
	virtual IConsoleVariable* FindConsoleVariable(const TCHAR* name, bool trackFrequentCalls = true) const = 0;
	virtual IConsoleObject* FindConsoleObject(const TCHAR* name, bool trackFrequentCalls = true) const = 0;
	/** Visits all objects whose names begin so, sorted by name. */
	virtual void ForEachConsoleObjectThatStartsWith(
		const FConsoleObjectVisitor& visitor, const TCHAR* prefix = TEXT("")) const = 0;

	/** A sink runs on the game thread, once in a frame in which variables changed, never from inside Set. */
	virtual FConsoleVariableSinkHandle RegisterConsoleVariableSink_Handle(const FConsoleCommandDelegate& sink) = 0;
	virtual void UnregisterConsoleVariableSink_Handle(FConsoleVariableSinkHandle handle) = 0;
	/** Runs the sinks if a variable changed since the last call. The engine calls this once a frame. */
	virtual void CallAllConsoleVariableSinks() = 0;

	/** Runs a command, sets a variable ("name value") or prints one ("name"). False when the first word is neither. */
	virtual bool ProcessUserConsoleInput(const TCHAR* input, FOutputDevice& output, UWorld* world) = 0;
	/** Whether console input may change variables marked as cheats. It may, until somebody forbids it. */
	virtual void SetCheatsAllowed(bool allowed) = 0;

protected:
	virtual ~IConsoleManager() = default;
};

/** Registers a variable for as long as it lives: made as a global object, read from any thread. T: bool, int32, float, FString. */
template <typename T>
class TAutoConsoleVariable
{
public:
	TAutoConsoleVariable(const TCHAR* name, const T& defaultValue, const TCHAR* help, uint32 flags = ECVF_Default)
		: Variable(IConsoleManager::Get().RegisterConsoleVariable(name, defaultValue, help, flags))
		, Data(Variable->AsVariableOf<T>())
	{
	}
	~TAutoConsoleVariable() { IConsoleManager::Get().UnregisterConsoleObject(Variable); }
	TAutoConsoleVariable(const TAutoConsoleVariable&) = delete;
	TAutoConsoleVariable& operator=(const TAutoConsoleVariable&) = delete;

	FORCEINLINE T GetValueOnAnyThread() const { return Data->GetValueOnAnyThread(); }
	FORCEINLINE T GetValueOnGameThread() const { return Data->GetValueOnAnyThread(); }

	IConsoleVariable* AsVariable() const { return Variable; }
	IConsoleVariable* operator->() const { return Variable; }

private:
	IConsoleVariable* Variable;
	const TConsoleVariableData<T>* Data;
};

/** Lets the console set a plain variable, which its owner reads directly. */
class FAutoConsoleVariableRef
{
public:
	template <typename T>
	FAutoConsoleVariableRef(const TCHAR* name, T& value, const TCHAR* help, uint32 flags = ECVF_Default)
		: Variable(IConsoleManager::Get().RegisterConsoleVariableRef(name, value, help, flags))
	{
	}
	template <typename T>
	FAutoConsoleVariableRef(
		const TCHAR* name, T& value, const TCHAR* help, const FConsoleVariableDelegate& onChanged, uint32 flags = ECVF_Default)
		: FAutoConsoleVariableRef(name, value, help, flags)
	{
		Variable->SetOnChangedCallback(onChanged);
	}
	~FAutoConsoleVariableRef() { IConsoleManager::Get().UnregisterConsoleObject(Variable); }
	FAutoConsoleVariableRef(const FAutoConsoleVariableRef&) = delete;
	FAutoConsoleVariableRef& operator=(const FAutoConsoleVariableRef&) = delete;

	IConsoleVariable* AsVariable() const { return Variable; }
	IConsoleVariable* operator->() const { return Variable; }

private:
	IConsoleVariable* Variable;
};

/** Registers a command for as long as it lives. The kind of delegate decides what the command is told. */
class FAutoConsoleCommand
{
public:
	template <typename Delegate>
	FAutoConsoleCommand(const TCHAR* name, const TCHAR* help, const Delegate& command, uint32 flags = ECVF_Default)
		: Command(IConsoleManager::Get().RegisterConsoleCommand(name, help, command, flags))
	{
	}
	~FAutoConsoleCommand() { IConsoleManager::Get().UnregisterConsoleObject(Command); }
	FAutoConsoleCommand(const FAutoConsoleCommand&) = delete;
	FAutoConsoleCommand& operator=(const FAutoConsoleCommand&) = delete;

private:
	IConsoleCommand* Command;
};
using FAutoConsoleCommandWithWorld = FAutoConsoleCommand;
using FAutoConsoleCommandWithWorldArgsAndOutputDevice = FAutoConsoleCommand;

/** Registers a sink for as long as it lives: a function that looks at the variables after some of them changed. */
class FAutoConsoleVariableSink
{
public:
	explicit FAutoConsoleVariableSink(const FConsoleCommandDelegate& sink)
		: Handle(IConsoleManager::Get().RegisterConsoleVariableSink_Handle(sink))
	{
	}
	~FAutoConsoleVariableSink() { IConsoleManager::Get().UnregisterConsoleVariableSink_Handle(Handle); }
	FAutoConsoleVariableSink(const FAutoConsoleVariableSink&) = delete;
	FAutoConsoleVariableSink& operator=(const FAutoConsoleVariableSink&) = delete;

private:
	FConsoleVariableSinkHandle Handle;
};
