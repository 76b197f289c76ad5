/** Prints only what went wrong: the figures speak for themselves. */
module.exports = class QuietReporter {
  onTestResult(_test, result) {
    if (result.failureMessage) process.stderr.write(`${result.failureMessage}\n`);
  }
};
