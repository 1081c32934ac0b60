/** The app on phones in a simulated home, for the tests of one file, which share a browser. */
import type { Browser, Page } from 'playwright-core';
import { afterEach, beforeAll, expect } from 'vitest';
import { type Shell, startShell } from '../shell/shell';
import type { HomeNetwork } from '../simulator/network';
import { launch, openPage } from './browser';

interface Visit {
  shell: Shell;
  /** Still empty. */
  page: Page;
  /** What must not happen: the test fails with it. */
  errors: string[];
}

/** The result begins a test's visit with one phone, which ends with the test. The home itself stands for the first. */
export function useVisits(): (phone: HomeNetwork) => Promise<Visit> {
  let browser: Browser;
  let visits: Visit[] = [];
  beforeAll(async () => {
    browser = await launch();
    return () => browser.close();
  });
  afterEach(async () => {
    const ended = visits;
    visits = [];
    for (const { page, shell } of ended) {
      await page.context().close();
      await shell.close();
    }
    expect(ended.flatMap(({ errors }) => errors)).toEqual([]);
  });
  return async (home) => {
    const shell = await startShell({ home });
    const { page, errors } = await openPage(browser);
    page.setDefaultTimeout(15_000);
    page.on('dialog', (dialog) => {
      errors.push(dialog.message());
      void dialog.dismiss();
    });
    const visit = { shell, page, errors };
    visits.push(visit);
    return visit;
  };
}
