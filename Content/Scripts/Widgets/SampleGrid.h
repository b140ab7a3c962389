#pragma once

class UUserWidget;

/**
 * Arranges all focusable widgets of a window in a grid for keyboard and gamepad navigation. Each panel becomes a row.
 *
 * Only has an effect if the window has a grid helper called "Navigation".
 */
void LayOutWindow(const UUserWidget& window);
