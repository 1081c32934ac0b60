/** What all steps of the setup have: the page that they are on. */
import { View } from '../../core/view';
import type { MSetupPage } from './page';

export abstract class SetupStep extends View {
  constructor(protected readonly page: MSetupPage) {
    super();
  }
}

/** The smaller model has pictures of its own. */
export const pictureFor = ({ _gatewayType }: MSetupPage, name: string): string =>
  _gatewayType === 'brix' ? `${name}_brix` : name;
