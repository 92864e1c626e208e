/*
 * Declares the one call that registers the classes of the states.
 */
#pragma once

void registerStateClasses();
