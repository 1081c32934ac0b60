/** The maker's web pages: agreement, privacy, imprint, change log and help. */
import type { HttpReply } from '../../shell/network';
import type { Home } from '../home';
import { escaped, html, routes } from '../web';

const page = (title: string, ...paragraphs: string[]): HttpReply => {
  const text = paragraphs.map((paragraph) => `<p>${paragraph}</p>`).join('\n');
  return html(`<!doctype html><html lang="en"><meta charset="utf-8"><title>${escaped(title)}</title>
<body><nav>Products Service Contact</nav><div id="content"><h1>${escaped(title)}</h1>
${text}<div class="vc_empty_space"></div></div></body></html>`);
};

export function addPages(home: Home): void {
  home.addHost(
    'www.maker.sim',
    routes({
      'GET /eula': () =>
        page(
          'License Agreement',
          'You may use this app on all devices of your household, together with the gateways in your home.',
          'The app controls devices in your home. Check with your own eyes what must not go wrong: no app replaces a ' +
            'smoke detector, a lock or a safety switch.',
          'Questions are answered by <a href="https://www.maker.sim/service">our service</a>.',
        ),
      'GET /privacy': () =>
        page(
          'Privacy',
          'Your devices, rooms and scenes stay on your phone and on your gateways.',
          'Your account holds your mail address and what you choose to save there. It is encrypted with your password.',
        ),
      'GET /imprint': () => page('Imprint', 'This page belongs to the simulated home and has no publisher.'),
    }),
  );
  home.addHost(
    'docs.maker.sim',
    routes({
      'GET /doku-de/': () => page('What is new', '1.26.4: All screens of the app, with a simulated home to try it in.'),
    }),
  );
  home.addHost(
    'help.sim',
    routes({
      'GET /help/nubra/': ({ path }) => {
        const topic = path.slice('/help/nubra/'.length).replace(/\/[a-z]{2}$/, '');
        return page(`Help: ${topic}`, 'Hold the device close to the gateway and follow the steps on the screen.');
      },
    }),
  );
}
