/** The bridge to the native shell: every host function is reached through `XC`, and the host calls back into it. */
import { BASE64 } from './base64';

type HostType = 'iOS' | 'Android' | 'Win' | 'WinPhone' | 'QT' | 'node-webkit';

/** What the native shell offers; each member but `getType` may be missing. */
export interface HostObject {
  getType(): HostType;
  /** The simulated home is around the page. */
  readonly isSimulated?: boolean;
  getVersion?(): string;
  getOSVersion?(): string;
  getLanguage?(): string;
  getWidth?(): number;
  getScale?(): number;
  isIOSX?(): boolean;
  getDocumentsFolder?(): string;
  callHostFunc?(target: string, func: string, args: unknown, id: number | null): void;
  /** Told when an id is free before its last reply has come. */
  releaseCallback?(id: number): void;
  callCallback?: { connect(receiver: (id: number, result: unknown) => void): void };
}

// biome-ignore lint/suspicious/noExplicitAny: each host function has a reply of its own, read by its one caller.
export type HostReply = Record<string, any>;
type Receiver = (result: HostReply) => void;
type Completion = () => void;

declare global {
  interface Window {
    XCHost?: HostObject;
    XC?: HostBridge;
  }
}

/** What pauses and resumes with the app; the start-up object fills it in. */
interface Lifecycle {
  pause(done: Completion): void;
  resume(done: Completion): void;
  exit(done: Completion): void;
}

export class HostBridge {
  readonly START_EVT = 'touchstart';
  readonly MOVE_EVT = 'touchmove';
  readonly END_EVT = 'touchend';
  readonly CANCEL_EVT = 'touchleave touchcancel';

  readonly _callbacks = new Map<number, Receiver>();
  _getPictureCallback: ((result: unknown) => void) | null = null;
  _currentConfirmObject: { yesCallback?: Completion; noCallback?: Completion } | null = null;
  _currentPromptObject: { callback: (text: string | null) => void } | null = null;

  /** Hooks that the app sets. */
  onReturnKeyDown: (() => void) | null = null;
  onBackButton: (() => void) | null = null;
  onWebViewChange: ((width: number, height: number) => void) | null = null;
  lifecycle: Lifecycle | null = null;
  /** Runs besides the bridge's own resume once the dashboard is open. */
  onResume: (() => void) | null = null;

  get host(): HostObject | undefined {
    return window.XCHost;
  }

  get type(): HostType | '' {
    return this.host?.getType() ?? '';
  }

  init(): void {
    window.XC = this;
    if (this.type === 'QT')
      this.host?.callCallback?.connect((id, result) => this.callCallback(id, result as HostReply));
    const scale = this.type === 'Android' ? (this.host?.getScale?.() ?? 0) / 100 : 0;
    // Web views that don't know "target-densitydpi" have enlarged the page already, as much as the display is dense.
    if (scale && Math.abs(scale - window.devicePixelRatio) > 0.02) setViewportScale(scale);
  }

  callHost(target: string, func: string, args?: unknown, callback?: Receiver | null): void {
    const id = callback ? this.register(callback) : null;
    switch (this.type) {
      case 'iOS':
        return sendByFrame(`xchost:${messageOf(target, func, args, id)}`);
      case 'Win':
      case 'WinPhone':
        return (window.external as { notify?(message: string): void }).notify?.(messageOf(target, func, args, id));
      case 'Android':
        return this.host?.callHostFunc?.(target, func, String(JSON.stringify(args)), id);
      case 'QT':
        return this.host?.callHostFunc?.(target, func, args ?? {}, id);
      default:
        return this.debugf(`callHost: ${target}:${func}`);
    }
  }

  /** One host function whose single reply is awaited. Without a host the promise fails, so that no caller waits. */
  ask(target: string, func: string, args?: unknown): Promise<HostReply> {
    if (!this.type) return Promise.reject(new Error('no host'));
    return new Promise((resolve) => this.callHost(target, func, args, (reply) => resolve(reply ?? {})));
  }

  /** The same operation keeps its id; a new one takes the lowest free number. */
  private register(callback: Receiver): number {
    for (const [id, known] of this._callbacks) if (known === callback) return id;
    let id = 1;
    while (this._callbacks.has(id)) id++;
    this._callbacks.set(id, callback);
    return id;
  }

  removeCallback(callback: Receiver): void {
    for (const [id, known] of this._callbacks) {
      if (known !== callback) continue;
      this._callbacks.delete(id);
      this.host?.releaseCallback?.(id);
      return;
    }
  }

  /** A last reply releases its id first: the receiver may send again at once, and its next reply must arrive. */
  callCallback(id: number, result: HostReply): void {
    const callback = this._callbacks.get(Number(id));
    if (Number(result?.close) === 1) this._callbacks.delete(Number(id));
    callback?.(result);
  }

  callCallbackB64(id: number, text: string): void {
    this.callCallback(id, JSON.parse(new TextDecoder().decode(BASE64.toBytes(text))));
  }

  debugf(text: string, level = 'log'): void {
    if (this.type === 'iOS' || this.type === 'Win' || this.type === 'WinPhone') {
      this.callHost('SYSTEM', 'log', { line: text });
    }
    const output = { log: console.log, warn: console.warn, error: console.error }[level] ?? console.log;
    output(text);
  }

  showAlert(message: string): void {
    if (this.type === 'Win') this.callHost('SYSTEM', 'alert', { message });
    else setTimeout(() => window.alert(message));
  }

  showConfirm(message: string, yesCallback?: Completion, noCallback?: Completion): void {
    this._currentConfirmObject = null;
    if (this.type === 'Win') {
      this._currentConfirmObject = { yesCallback, noCallback };
      this.callHost('SYSTEM', 'confirm', { message });
    } else if (window.confirm(message)) yesCallback?.();
    else noCallback?.();
  }

  showPrompt(message: string, callback: (text: string | null) => void): void {
    this._currentPromptObject = null;
    if (this.type === 'Win') {
      this._currentPromptObject = { callback };
      this.callHost('SYSTEM', 'prompt', { message });
    } else callback(window.prompt(message));
  }

  _handleConfirmResult(yes: boolean): void {
    const pending = this._currentConfirmObject;
    this._currentConfirmObject = null;
    (yes ? pending?.yesCallback : pending?.noCallback)?.();
  }

  _handlePromptResult(text: string): void {
    const pending = this._currentPromptObject;
    this._currentPromptObject = null;
    pending?.callback(text);
  }

  getPicture(width: number | undefined, crop: boolean | undefined, callback: (result: unknown) => void): void {
    this._getPictureCallback = callback;
    this.callHost('SYSTEM', 'getPicture', { ...(width && { width }), ...(crop && { crop }) });
  }

  _handleGetPictureResult(result: unknown): void {
    const callback = this._getPictureCallback;
    this._getPictureCallback = null;
    callback?.(result);
  }

  getIP(callback: (ip: string) => void): void {
    this.callHost('SYSTEM', 'getIP', undefined, (reply) => callback(reply.ip));
  }

  exitApplication(): void {
    this.callHost('SYSTEM', 'exit');
  }

  _handleBackButton(): void {
    (this.onBackButton ?? this.onReturnKeyDown)?.();
  }

  webviewSizechange(width: number, height: number): void {
    this.onWebViewChange?.(width, height);
  }

  applicationPause(done?: Completion): void {
    this.runHook('pause', done);
  }

  applicationResume(done?: Completion): void {
    this.runHook('resume', done);
    this.onResume?.();
  }

  applicationWillExit(done?: Completion): void {
    this.runHook('exit', done);
  }

  /** The host waits for the completion: it gets exactly one, also when the hook throws. */
  private runHook(name: keyof Lifecycle, done?: Completion): void {
    let completed = false;
    const complete = (): void => {
      if (completed) return;
      completed = true;
      done?.();
    };
    try {
      if (this.lifecycle) this.lifecycle[name](complete);
      else complete();
    } catch (error) {
      this.debugf(String(error), 'error');
      complete();
    }
  }

  getHexVal(value: number, width: number): string {
    return (value || 0).toString(16).toUpperCase().padStart(width, '0');
  }

  getBytes(text: string, hex = false): number[] {
    if (!hex) return [...text].map((character) => character.charCodeAt(0));
    return (text.match(/../g) ?? []).map((pair) => Number.parseInt(pair, 16));
  }

  getURLParam(name: string): string | null {
    const value = new URLSearchParams(window.location.search).get(name);
    return value === 'null' ? null : value;
  }
}

/** A call as one text, for hosts that take no objects. */
function messageOf(target: string, func: string, args: unknown, id: number | null): string {
  const parts = [target, func, String(JSON.stringify(args))].map(encodeURIComponent);
  return [...parts, ...(id === null ? [] : [id])].join(':');
}

function sendByFrame(source: string): void {
  const frame = document.createElement('iframe');
  frame.setAttribute('style', 'visibility:hidden');
  frame.setAttribute('src', source);
  document.documentElement.append(frame);
  frame.remove();
}

function setViewportScale(scale: number): void {
  const content = `initial-scale=${scale}, minimum-scale=${scale}, maximum-scale=${scale}, target-densitydpi=device-dpi`;
  document.querySelector('meta[name=viewport]')?.setAttribute('content', content);
}

export const XC = new HostBridge();
