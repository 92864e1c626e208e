/*
 * Declares the one call that registers the classes of the substates.
 */
#pragma once

void registerSubstateClasses();
