#pragma once

#include <deque>
#include <string>
#include <string_view>
#include <vector>

// What a header says under its marks. All texts are views into the header that was read.

namespace HeaderTool
{
	/** `Replicated`, `Category = "Power"`, or an entry of `meta = (...)`. */
	struct Specifier
	{
		std::string_view Key;
		std::string_view Value;
		int Line = 0;
		bool IsMeta = false;
	};

	/** Finds a specifier by name, ignoring case; null when it is not there. */
	const Specifier* Find(const std::vector<Specifier>& specifiers, std::string_view key);

	/** A type as it is written: `const TArray<TObjectPtr<AActor>>&`. */
	struct TypeName
	{
		std::string_view Name;
		std::vector<TypeName> Arguments;
		int Pointers = 0;
		bool IsConst = false;
		bool IsReference = false;

		/** As C++ text. */
		std::string ToText() const;
		/** The type of a variable that holds a copy: neither a reference nor constant itself. */
		std::string ToValueText() const;
		bool IsVoid() const { return Name == "void" && !Pointers; }
	};

	enum class AccessLevel
	{
		Public,
		Protected,
		Private,
	};

	/** A member, or a parameter of a function. */
	struct Variable
	{
		int Line = 0;
		std::string_view Name;
		TypeName Type;
		/** What stands in the brackets of `T m[N]`. */
		std::string_view ArraySize;
		bool IsBitField = false;
		AccessLevel Access = AccessLevel::Public;
		std::vector<Specifier> Specifiers;
	};

	struct Function
	{
		int Line = 0;
		std::string_view Name;
		TypeName Result;
		std::vector<Variable> Parameters;
		bool IsConst = false;
		bool IsStatic = false;
		bool IsVirtual = false;
		bool HasBody = false;
		AccessLevel Access = AccessLevel::Public;
		std::vector<Specifier> Specifiers;

		bool Has(std::string_view specifier) const { return Find(Specifiers, specifier) != nullptr; }
		bool IsRemote() const { return Has("Server") || Has("Client") || Has("NetMulticast"); }
		bool IsNativeEvent() const { return Has("BlueprintNativeEvent"); }
		bool IsContentEvent() const { return Has("BlueprintImplementableEvent"); }
		/** The class reads the parameter block itself, in `static void execName(UObject* object, void* parameters)`. */
		bool HasOwnEntry() const { return Has("CustomThunk"); }
	};

	struct Enumerator
	{
		std::string_view Name;
		std::string_view DisplayName;
	};

	enum class TypeKind
	{
		Class,
		/** `UFoo` of a pair; the native half `IFoo` adds its functions to it. */
		Interface,
		Struct,
		Enum,
		Delegate,
		MulticastDelegate,
	};

	/** Which constructors a class declares itself. */
	enum class ConstructorKind
	{
		None,
		Plain,
		/** Takes the FObjectInitializer, whatever else there is. */
		WithInitializer,
	};

	struct Type
	{
		TypeKind Kind = TypeKind::Class;
		std::string_view Name;
		int Line = 0;
		/** The line of GENERATED_BODY(), 0 when it is missing. For interfaces that of the native half. */
		int BodyLine = 0;
		int InterfaceBodyLine = 0;
		std::string_view Base;
		std::vector<std::string_view> OtherBases;
		/** What the native half of an interface derives from. */
		std::vector<std::string_view> NativeBases;
		std::vector<Specifier> Specifiers;
		std::vector<Variable> Members;
		std::vector<Function> Functions;
		/** Every function that the body declares, marked or not. */
		std::vector<std::string_view> DeclaredFunctions;
		std::vector<Enumerator> Enumerators;
		ConstructorKind Constructor = ConstructorKind::None;
		/** `enum class`, as opposed to a plain enum. */
		bool IsScoped = false;
		/** Declared for this tool only, under `#if !CPP`: the C++ type has no GENERATED_BODY. */
		bool IsDescription = false;

		/** The name at run time: without the kind letter, except for enums and delegates. */
		std::string_view ObjectName() const;
		/** "IFoo" for the interface UFoo. */
		std::string NativeHalf() const { return "I" + std::string(Name.substr(1)); }
		bool Declares(std::string_view function) const;
	};

	struct Header
	{
		std::string Path;
		/** How sources include it: "GameFramework/Actor.h". */
		std::string IncludePath;
		std::string Text;
		std::vector<Type> Types;
		/** Names that the header declares without defining them. */
		std::vector<std::string_view> ForwardDeclarations;
		/** Texts of names that the header does not hold in one piece. */
		std::deque<std::string> JoinedNames;
	};
}
