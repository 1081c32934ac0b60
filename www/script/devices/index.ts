/** The device framework. Each family is a folder beside it, whose `family.ts` registers the family's views. */
import { views } from '../core/registry';
import './add';
import { MSensorListItemView, MTempListItemView } from './kit/rows';

views.register({ MSensorListItemView, MTempListItemView });
views.registerLazy(() => import('./settings/simple'), 'MSimpleSettingsView');

import.meta.glob('./*/family.ts', { eager: true });
