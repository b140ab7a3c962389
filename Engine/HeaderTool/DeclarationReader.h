#pragma once

#include "Cursor.h"
#include "Declarations.h"

namespace HeaderTool
{
	/** Reads the single declaration after a macro such as UPROPERTY, and the arguments of the macro. */
	class DeclarationReader : public Cursor
	{
	protected:
		using Cursor::Cursor;

		/** Reads `(A, B = C, D = (E, F), meta = (G))`. */
		std::vector<Specifier> ReadSpecifiers();
		static std::string_view Unquoted(std::string_view text);
		/** Skips words such as `inline` or `constexpr` before a name or type, because this tool does not need them. */
		void SkipDecorations();
		/** Reads `const TMap<FName, TArray<int32>>&`. */
		TypeName ReadType();
		/** Reads a declaration such as `int32 Count = 0;`, `float Sizes[3];` or `uint8 bIsOn : 1;`. */
		void ReadVariable(Variable& variable);
		/** Reads `virtual T Name(parameters) const override;`, or a function with a body. */
		void ReadFunction(const Type& owner, Function& function);
		/** Reports pure virtual functions. Abstract classes also have a default object, so each function needs a body. */
		void CheckPure(const Type& type, std::string_view function);

	private:
		void ReadSpecifierList(std::vector<Specifier>& specifiers, bool isMeta);
		std::string_view ReadSpecifierValue();
		TypeName ReadNumberArgument();
		/** Skips template arguments, because their commas do not end a value. A '<' without a matching '>' is a comparison. */
		void SkipTemplateArguments();
		void ReadArraySize(Variable& variable);
		void ReadParameter(Function& function);
	};
}
