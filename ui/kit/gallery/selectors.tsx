/*
 * Defines two gallery pages that show the location and the date range selectors, each in a fake
 * screen whose params hold a fixed choice and handlers named `nothing`.
 */
import type { ComponentType } from 'react';
import { View } from 'react-native';
import { SelectDateRangeCustom } from '../../notes/selectors/SelectDateRangeCustom';
import { SelectLocation } from '../../notes/selectors/SelectLocation';
import { FakeScreen } from '../testNavigation';
import { nothing } from './frame';

const place = { id: 'recipes', type: 'Notebook', label: 'Recipes' };
const Location = () => (
  <FakeScreen params={{ initialLocation: place, onSubmit: nothing }}>
    <SelectLocation />
  </FakeScreen>
);
/**
 * `Date.UTC` counts months from 0, so 4 is May.
 */
const days = { initialFromDate: Date.UTC(2026, 4, 4), initialToDate: Date.UTC(2026, 4, 10) };
const Days = () => (
  <FakeScreen params={{ ...days, onSetFromDate: nothing, onSetToDate: nothing }}>
    <View style={{ flex: 1, backgroundColor: 'gray' }}>
      <SelectDateRangeCustom />
    </View>
  </FakeScreen>
);

export const selectorPages: Record<string, ComponentType> = { location: Location, days: Days };
