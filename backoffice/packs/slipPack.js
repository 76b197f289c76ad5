/** Sets the shop's bills and kitchen tickets for its receipt printer. Phones fetch this script and run it in an empty page. */
globalThis.KVRSlip = (() => {
  const WIDTH = 48;

  const START = '\x1b@';
  const CUT = '\n\n\n\x1dVB\0';
  const middle = (text) => `\x1ba\x01${text}\x1ba\0`;
  const bold = (text) => `\x1bE\x01${text}\x1bE\0`;
  const large = (text) => `\x1d!\x11${text}\x1d!\0`;
  const rule = '-'.repeat(WIDTH);

  /** The printer knows plain letters only. */
  const plain = (text) =>
    String(text ?? '')
      .replaceAll('₹', 'Rs ')
      .replaceAll('×', 'x')
      .replace(/[·–—]/g, '-')
      .replace(/[^\x20-\x7e]/g, '');

  const rupees = (amount) => Number(amount).toLocaleString('en-IN', { minimumFractionDigits: 2 });

  /** Two texts at the ends of a line; a long one on the left takes lines of its own. */
  function row(left, right, width = WIDTH) {
    const lines = [''];
    for (const word of plain(left).split(' ')) {
      const longer = `${lines.at(-1)} ${word}`.trim();
      if (longer.length + right.length < width) lines[lines.length - 1] = longer;
      else lines.push(word);
    }
    lines.push(lines.pop().padEnd(width - right.length) + right);
    return lines.filter(Boolean).join('\n');
  }

  function bill({ title, lines, sums, paid }) {
    return [
      bold(title),
      rule,
      ...lines.map(({ name, quantity, amount }) => row(`${name}, ${quantity}`, rupees(amount))),
      rule,
      ...sums.map(([name, amount]) => row(name, rupees(amount))),
      bold(row(`TOTAL (${paid})`, `Rs ${rupees(sums.reduce((sum, [, amount]) => sum + amount, 0))}`)),
    ];
  }

  /** What the kitchen needs: large, and without money. */
  const ticket = ({ title, lines }) => [
    large(title),
    rule,
    ...lines.map(({ name, quantity }) => large(row(name, plain(quantity), WIDTH / 2))),
  ];

  async function escpos({ design, kind, doc }) {
    const text = [
      START + middle(bold(design.heading)),
      middle(design.address),
      rule,
      ...(kind === 'kot' ? ticket(doc) : bill(doc)),
      rule,
      ...[doc.customer, doc.address, doc.notes].map(plain).filter(Boolean),
      plain(doc.at),
      ...(kind === 'kot' ? [] : [middle(design.footer)]),
      CUT,
    ].join('\n');
    return btoa(text);
  }

  return { escpos };
})();
