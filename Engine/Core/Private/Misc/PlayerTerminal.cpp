#include "Misc/PlayerTerminal.h"

static IPlayerTerminal* Terminal = nullptr;
static thread_local int32 NumLogOnly = 0;

IPlayerTerminal* IPlayerTerminal::Get()
{
	return Terminal;
}

IPlayerTerminal::IPlayerTerminal()
{
	Terminal = this;
}

IPlayerTerminal::~IPlayerTerminal()
{
	Terminal = nullptr;
}

FScopedLogOnly::FScopedLogOnly()
{
	++NumLogOnly;
}

FScopedLogOnly::~FScopedLogOnly()
{
	--NumLogOnly;
}

bool FScopedLogOnly::IsActive()
{
	return NumLogOnly > 0;
}
