#pragma once

// Lets failed tests show texts as words. Every test source includes this by itself: a test that did not would print heaps of numbers.

#include <iosfwd>

class FName;
class FString;
class FStringView;
class FText;

void PrintTo(const FString& text, std::ostream* out);
void PrintTo(FStringView text, std::ostream* out);
void PrintTo(const FName& name, std::ostream* out);
void PrintTo(const FText& text, std::ostream* out);
