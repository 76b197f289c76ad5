/** Prints only failures, because the benchmarks print their results themselves. */
module.exports = class QuietReporter {
  onTestResult(_test, result) {
    if (result.failureMessage) process.stderr.write(`${result.failureMessage}\n`);
  }
};
