#pragma once

#include "Cursor.h"
#include "Declarations.h"

namespace HeaderTool
{
	/** Reads single declarations: what stands behind a mark, and the brackets of the mark itself. */
	class DeclarationReader : public Cursor
	{
	protected:
		using Cursor::Cursor;

		/** `(A, B = C, D = (E, F), meta = (G))` */
		std::vector<Specifier> ReadSpecifiers();
		static std::string_view Unquoted(std::string_view text);
		/** What may stand before a name or a type and means nothing here. */
		void SkipDecorations();
		/** `const TMap<FName, TArray<int32>>&` */
		TypeName ReadType();
		/** `T Name[N] : 1 = value;` */
		void ReadVariable(Variable& variable);
		/** `virtual T Name(parameters) const override;`, or with a body. */
		void ReadFunction(const Type& owner, Function& function);
		/** Abstract classes have a default object too, so each function needs a body. */
		void CheckPure(const Type& type, std::string_view function);

	private:
		void ReadSpecifierList(std::vector<Specifier>& specifiers, bool isMeta);
		std::string_view ReadSpecifierValue();
		TypeName ReadNumberArgument();
		/** Commas inside `TMap<int32, FName>()` do not end an initial value. A lone '<' is a comparison. */
		void SkipTemplateArguments();
		void ReadArraySize(Variable& variable);
		void ReadParameter(Function& function);
	};
}
