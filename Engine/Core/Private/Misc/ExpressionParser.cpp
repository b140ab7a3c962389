#include "Misc/ExpressionParser.h"

#include "Misc/Char.h"

#include <cmath>

namespace
{
	/** Evaluates an expression from left to right. After an error, all functions return 0. */
	class FExpressionReader
	{
	public:
		explicit FExpressionReader(const TCHAR* expression) : Next(expression) {}

		double ReadAll()
		{
			const double value = ReadSum();
			if (*Next)
			{
				Fail(FString::Printf(TEXT("\"%s\" is not expected here"), Next));
			}
			return value;
		}

		FString Error;

	private:
		/** Maximum depth of nested brackets and repeated signs, as in "((1))" and "--1". Limited, because they are parsed recursively. */
		static constexpr int32 MaxDepth = 100;

		bool Take(TCHAR c)
		{
			while (FChar::IsWhitespace(*Next))
			{
				++Next;
			}
			if (*Next != c)
			{
				return false;
			}
			++Next;
			return true;
		}

		double Fail(FString error)
		{
			Error = Error.IsEmpty() ? MoveTemp(error) : Error;
			return 0;
		}

		double ReadSum()
		{
			double value = ReadProduct();
			for (;;)
			{
				if (Take('+'))
				{
					value += ReadProduct();
				}
				else if (Take('-'))
				{
					value -= ReadProduct();
				}
				else
				{
					return value;
				}
			}
		}

		double ReadProduct()
		{
			double value = ReadSigned();
			for (;;)
			{
				if (Take('*'))
				{
					value *= ReadSigned();
				}
				else if (Take('/'))
				{
					value /= ReadSigned();
				}
				else if (Take('%'))
				{
					value = std::fmod(value, ReadSigned());
				}
				else
				{
					return value;
				}
			}
		}

		double ReadSigned()
		{
			const TGuardValue<int32> guard(Depth, Depth + 1);
			if (Depth > MaxDepth)
			{
				return Fail(TEXT("The expression is nested too deep"));
			}
			if (Take('-'))
			{
				return -ReadSigned();
			}
			if (Take('+'))
			{
				return ReadSigned();
			}
			const double base = ReadOperand();
			return Take('^') ? std::pow(base, ReadSigned()) : base;
		}

		double ReadOperand()
		{
			if (Take('('))
			{
				const double value = ReadSum();
				return Take(')') ? value : Fail(TEXT("A closing bracket is missing"));
			}
			const TCHAR* const start = Next;
			while (FChar::IsDigit(*Next) || *Next == '.')
			{
				++Next;
			}
			const FString number(FStringView(start, int32(Next - start)));
			if (!number.IsNumeric() || number == TEXT("."))
			{
				return Fail(TEXT("A number is missing"));
			}
			return FCString::Atod(*number);
		}

		const TCHAR* Next;
		int32 Depth = 0;
	};
}

TValueOrError<double, FExpressionError> FBasicMathExpressionEvaluator::Evaluate(const TCHAR* expression) const
{
	FExpressionReader reader(expression);
	const double value = reader.ReadAll();
	if (!reader.Error.IsEmpty())
	{
		return FExpressionError{reader.Error};
	}
	if (!std::isfinite(value))
	{
		return FExpressionError{TEXT("The result is not a number")};
	}
	return value;
}
