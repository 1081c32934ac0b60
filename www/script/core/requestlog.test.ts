import { expect, it } from 'vitest';
import { masked } from './requestlog';

it.each([
  ['an address', 'http://10.0.0.2/cmd?XC_FNC=GetSI&at=S3CRET', 'XC_FNC=GetSI'],
  ['a login in an address', 'https://user:S3CRET@host/path', 'host/path'],
  [
    'a whole query beside a password',
    'https://a.sim/service/registerUser?name=S3CRET&user=S3CRET&pwd=x',
    'registerUser',
  ],
  ['a token in a path', 'https://cloud.sim/rapi/S3CRET/api/action?id=4', 'id=4'],
  ['the user of a hub', 'http://10.0.0.7/api/S3CRET/lights/3', 'lights/3'],
  ['a parameter in Spanish', '/on?contrase%C3%B1a=S3CRET&level=5', 'level=5'],
  ['a form', 'app=home&token=S3CRET', 'app=home'],
  ['headers', { headers: { Authorization: 'Basic S3CRET', Accept: 'text' } }, 'text'],
  ['a header alone', 'Bearer S3CRET', 'Bearer'],
  ['JSON in JSON', JSON.stringify({ data: JSON.stringify({ ip: '1.2.3.4', password: 'a"S3CRET' }) }), '1.2.3.4'],
  ['a number', { body: '{"pin":5333,"S":1}' }, '"S":1'],
  ['a new alarm PIN', '{"XC_FNC":"SetSV","id":"PIN","data":"53334861"}', 'SetSV'],
  ['the code on a device', { code: 'S3CRET-0123', error: { code: '010002' } }, '010002'],
  ['the key of a radio device', { qrkey: 'S3CRET', sgtin: 'S3CRET', type: 'HmIP' }, 'HmIP'],
  ['a key without a name', { type: 'IW', data: '045333AAAAAAAAAAAAAAAAAAAAAAAAAAAA' }, 'IW'],
  ['the key of a radio', { IWK: 'S3CRET', MAC: '1A' }, '1A'],
  ['a reply that is a token', { status: 200, text: '"S3CRET"' }, 'characters'],
  ['an answer that is a token', { text: '{"XC_SUC":"S3CRET"}' }, 'XC_SUC'],
  ['half a reply', '{"info":{"password":"S3CRET', 'characters'],
])('hides the secret and nothing else in %s', (_place, value, kept) => {
  const text = JSON.stringify(masked(value));
  expect(text).not.toMatch(/S3CRET|5333/);
  expect(text).toContain(kept);
});
