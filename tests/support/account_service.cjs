// An account service for tests: tokens by a real OAuth2 server, which checks PKCE and signs them, and the JSON calls beside it.
// Prints its port, and ends with its input.
const http = require('node:http');
const { OAuth2Server } = require('oauth2-mock-server');

const tokenPath = '/api/login/oauth/access_token';
const oauth = new OAuth2Server(undefined, undefined, { endpoints: { token: tokenPath, authorize: '/login/oauth/authorize' } });
// Only the newest ones are good.
const good = { access: '', refresh: '' };
oauth.service.on('beforeResponse', (response, request) => {
  const { grant_type, refresh_token } = request.body;
  if (grant_type === 'refresh_token' && refresh_token !== good.refresh) {
    response.statusCode = 400;
    response.body = { error: 'invalid_grant' };
  } else {
    good.access = response.body.access_token;
    good.refresh = response.body.refresh_token;
  }
});

let user = { owner: 'reader', name: 'li', id: '7', displayName: '小李', phone: '13812345678', email: 'li@a.cn', score: 3 };
let codeFor = '';
const calls = {
  'get-account': () => user,
  'update-user': (query, body) => {
    const fields = JSON.parse(body);
    for (const column of query.get('columns').split(','))
      user[column] = fields[column];
    return 'Affected';
  },
  'upload-resource': (query, body) => `/${query.get('fullFilePath')}?size=${body.length}`,
  'send-verification-code': query => codeFor = query.get('dest'),
  'reset-email-or-phone': query => {
    if (query.get('code') !== '1234' || query.get('dest') !== codeFor)
      throw new Error('Wrong verification code!');
    user[query.get('type')] = codeFor;
  },
  'verify-identification': (query, body) => {
    if (JSON.parse(body).name !== '李四')
      throw new Error('no such person');
  },
  'delete-user': (query, body) => {
    if (JSON.parse(body).id !== user.id)
      throw new Error('not you');
    user = undefined;
  },
  'logout': () => good.access = good.refresh = '',
};

const server = http.createServer((request, response) => {
  const url = new URL(request.url, 'http://localhost');
  const name = url.pathname.replace('/api/', '');
  if (url.pathname === '/api/login/oauth/refresh_token')
    request.url = tokenPath;
  if (!(name in calls))
    return oauth.service.requestHandler(request, response);
  const parts = [];
  request.on('data', part => parts.push(part));
  request.on('end', () => {
    let reply;
    try {
      if (!good.access || request.headers.authorization !== 'Bearer ' + good.access)
        throw new Error('Please login first');
      reply = { status: 'ok', data: calls[name](url.searchParams, Buffer.concat(parts)) };
    } catch (error) {
      reply = { status: 'error', msg: error.message };
    }
    response.setHeader('Content-Type', 'application/json');
    response.end(JSON.stringify(reply));
  });
});

oauth.issuer.keys.generate('RS256').then(() => {
  server.listen(0, '127.0.0.1', () => {
    oauth.issuer.url = `http://127.0.0.1:${server.address().port}`;
    console.log(server.address().port);
  });
});
process.stdin.on('end', () => process.exit()).resume();
