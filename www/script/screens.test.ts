/*
 * Loads the screens for their side effects, then expects no missing route.
 */
import { expect, it } from 'vitest';
import './screens';
import { missingRoutes } from './ui/routes';

it('has a screen for each name', () => expect(missingRoutes()).toEqual([]));
