/**
 * The step on which the user allows the connection. That happens on a page of the maker's cloud in the system's browser;
 * meanwhile the app asks whether the connection stands. OpenWeatherMap needs no page, but a key and a place.
 */
import { CFG } from '../../core/config';
import { View } from '../../core/view';
import { MAccountHandler } from '../../services/account';
import { MCloudConnection } from '../../services/cloud';
import type { TextKey } from '../../texts/keys';
import { MFormBuilder } from '../../ui/forms';
import { text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { MNoty } from '../../ui/noty';
import { openOutside } from '../../ui/outside';
import { busy } from '../../ui/overlay';
import { disconnect } from './clouds';
import { addPlaceFields, choosePlace, type WeatherPlace } from './place';
import { pollUntil, Wait } from './polling';
import type { MAddCloudConnectionView } from './wizard';

const TRIES = 90;
const WEATHER_TRIES = 10;

export class AuthView extends View {
  private readonly connection: MCloudConnection;
  private readonly name: string;
  private readonly form = new MFormBuilder();
  private isChoosing = false;

  constructor(
    private readonly type: string,
    private readonly wizard: MAddCloudConnectionView,
    domain?: string,
    private readonly parameters: { sgtin?: string } = {},
  ) {
    super();
    this.connection = new MCloudConnection(type, domain);
    this.name = MUI.text(type);
  }

  render(root: HTMLElement): void {
    const { form, name } = this;
    const isWeather = this.type === 'openweathermap';
    form.addHeading({ text: text('add_cloud_conn_auth_row_1', name), cssClasses: 'text-center' });
    if (isWeather) addPlaceFields(form);
    else {
      form.addInfo(text('add_cloud_conn_auth_row_2', name), undefined, true);
      form.addInfo(text('add_cloud_conn_auth_row_3', name), undefined, true);
    }
    const authorize = (): void => void (isWeather ? this.authorizeWeather() : this.authorize());
    form.addButton('authorize-btn', text('authorize'), 'blue', authorize).appendTo(root);
  }

  private async authorize(): Promise<void> {
    openOutside(this.address());
    const hasConnections = (list: unknown): boolean => Array.isArray(list) && list.length > 0;
    await this.awaitConnection(new Wait(), 'info', hasConnections, TRIES, 'cloud_conn_auth_error');
  }
  /** The page wants the account's login in its address. It is made for the one tap and kept nowhere. */
  private address(): string {
    const account = new MAccountHandler();
    const query = {
      user: account.getMail() ?? '',
      pwd: account.getPassword() ?? '',
      app: CFG.defaults.vendorName,
      ...(this.parameters.sgtin && { sgtin: this.parameters.sgtin }),
    };
    const values = Object.entries(query).map(([name, value]) => `${name}=${encodeURIComponent(value)}`);
    return this.connection.urls.auth + values.join('&');
  }

  private async authorizeWeather(): Promise<void> {
    // Between the search and its question the button could be tapped again.
    if (this.isChoosing) return;
    this.isChoosing = true;
    const place = await choosePlace(this.form, this.scope);
    this.isChoosing = false;
    if (!place || this.scope.ended) return;
    const wait = new Wait();
    if (await this.connectWeather(place)) {
      const hasPlace = (states: unknown): boolean => Object.hasOwn(Object(states), place.name);
      await this.awaitConnection(wait, 'states', hasPlace, WEATHER_TRIES, 'cloud_conn_owm_auth_error');
    } else {
      wait.end();
      this.fail('cloud_conn_auth_error');
    }
  }
  private connectWeather(place: WeatherPlace): Promise<boolean> {
    return new Promise((resolve) =>
      this.connection.executeRequest('auth', { ...place }, (answer) => resolve(answer !== null)),
    );
  }

  /** Goes on when the user has left the step: the connection may come all the same. */
  private async awaitConnection(
    wait: Wait,
    route: 'info' | 'states',
    isThere: (answer: unknown) => boolean,
    tries: number,
    failure: TextKey,
  ): Promise<void> {
    const { connection } = this;
    const ask = (): Promise<boolean> =>
      new Promise((resolve) => connection.executeRequest(route, null, (answer) => resolve(isThere(answer))));
    const isConnected = await pollUntil(ask, tries, wait);
    wait.end();
    if (isConnected === null) return;
    if (!isConnected) {
      this.fail(failure);
      return disconnect(connection);
    }
    if (this.type !== 'hue' || (await this.authorizeBridge())) this.wizard.finish(connection, this);
    else this.fail('hue_bridge_auth_error');
  }
  /** That may take half a minute, in which the step must not begin anew. */
  private authorizeBridge(): Promise<boolean> {
    const authorize = (): Promise<boolean> =>
      new Promise((resolve) =>
        this.connection.executeCommand('authorize', { connection: 1 }, (answer) => resolve(answer !== null)),
      );
    return this.wizard.isCurrent(this) ? busy(text('authorization'), authorize) : authorize();
  }
  private fail(key: TextKey): void {
    if (this.wizard.isCurrent(this)) MNoty.about(this.type).error(text(key, this.name), false);
  }
}
