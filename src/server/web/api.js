// What the page asks of the program. The first request waits until the user has answered on the computer.
import { t } from './texts.js';

export class Refused extends Error {}
export class Lost extends Error {}

export async function ask(method, path, body) {
  let response;
  try {
    response = await fetch('/api/' + path, {
      method,
      headers: body ? { 'Content-Type': 'application/json' } : {},
      body: body && JSON.stringify(body),
    });
  } catch {
    throw new Lost(t('server_page_lost'));
  }
  return dataOf(response.status, await response.text());
}

function dataOf(status, text) {
  if (status === 403)
    throw new Refused(t('server_page_refused'));
  let reply;
  try {
    reply = JSON.parse(text);
  } catch {
    throw new Error(t('common_operationFailure'));
  }
  if (reply.code !== 0)
    throw new Error(reply.message);
  return reply.data ?? {};
}

// One file. `onProgress` gets the share that has left this device. `fetch` doesn't tell it.
export function send(file, onProgress) {
  return new Promise((resolve, reject) => {
    const request = new XMLHttpRequest();
    request.open('POST', '/api/book/upload');
    request.upload.onprogress = event => onProgress(event.loaded / event.total);
    request.onerror = () => reject(new Lost(t('server_page_lost')));
    request.onload = () => {
      try {
        resolve(dataOf(request.status, request.responseText));
      } catch (error) {
        reject(error);
      }
    };
    const form = new FormData();
    form.append('file', file, file.name);
    request.send(form);
  });
}

export const idOf = text => encodeURIComponent(text);

// Names and links are foreign text: only these may be followed.
export const webLink = link => (/^https?:\/\//i.test(link ?? '') ? link : undefined);
