const { TestEnvironment: NativeEnvironment } = require('jest-expo/src/preset/nativeEnvironment.js');
const { openBackOffice } = require('../backoffice/server.ts');

/**
 * Each test file gets a demo back office of its own, listening before the first module loads, and
 * Node's own fetch: the one that Expo installs answers from mocks.
 */
module.exports = class ShopEnvironment extends NativeEnvironment {
  async setup() {
    await super.setup();
    this.office = await openBackOffice({ port: 0 });
    this.global.office = this.office;
    Object.assign(this.global.process.env, this.office.settings);
    this.global.nodeFetch = fetch;
    // What a test leaves ticking keeps no finished worker; as long as tests run, the server keeps it.
    for (const name of ['setTimeout', 'setInterval']) {
      const start = this.global[name];
      this.global[name] = (...timer) => start(...timer).unref();
    }
  }

  async teardown() {
    await this.office?.close();
    await super.teardown();
  }
};
