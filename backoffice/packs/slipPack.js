/**
 * Lays out bills and kitchen tickets for the receipt printer. Phones fetch this script and
 * run it in an empty page.
 */
globalThis.KVRSlip = (() => {
  /** The width of 80 mm paper, and of a letter in the printer's own font, in dots. */
  const DOTS = 576;
  const LETTER = 12;

  const START = '\x1b@';
  const CUT = '\n\n\n\x1dVB\0';
  const RULE = { left: '-'.repeat(DOTS / LETTER) };

  /** Replaces characters that the printer's font lacks. Text in other scripts is printed as a picture. */
  const plain = (text) =>
    String(text ?? '')
      .replaceAll('₹', 'Rs ')
      .replaceAll('×', 'x')
      .replace(/[·–—]/g, '-')
      .replace(/[‘’]/g, "'")
      .replace(/[“”]/g, '"')
      .replace(/\s+/g, ' ');
  const isPlain = (text) => /^[ -~]*$/.test(text);

  const rupees = (amount) =>
    amount.toLocaleString('en-IN', { minimumFractionDigits: 2, maximumFractionDigits: 2 });

  const pen = document.createElement('canvas').getContext('2d', { willReadFrequently: true });
  /**
   * Sets the font for text that is drawn. It is larger than the printer's own, because small Hindi letters are hard
   * to read.
   */
  const write = ({ size = 1 }) => {
    pen.font = `700 ${25 * size}px Roboto, Arial, sans-serif`;
  };

  function widthOf(text, look) {
    if (isPlain(text)) return text.length * LETTER * (look.size ?? 1);
    write(look);
    return pen.measureText(text).width;
  }

  /** Breaks a text into lines between words. A word that is wider than the paper is broken anywhere. */
  function linesOf(text, look, room) {
    const lines = [''];
    for (const word of text.split(' ')) {
      const longer = `${lines.at(-1)} ${word}`.trim();
      if (widthOf(longer, look) <= room) lines[lines.length - 1] = longer;
      else {
        lines.push('');
        for (const letter of word) {
          if (widthOf(lines.at(-1) + letter, look) > room) lines.push('');
          lines[lines.length - 1] += letter;
        }
      }
    }
    return lines.filter((line, nth) => line || nth === lines.length - 1);
  }

  /** The printer's command for a black and white picture, with eight dots to a byte. */
  function picture(height, draw) {
    Object.assign(pen.canvas, { width: DOTS, height });
    pen.fillStyle = '#fff';
    pen.fillRect(0, 0, DOTS, height);
    pen.fillStyle = '#000';
    draw();
    const { data } = pen.getImageData(0, 0, DOTS, height);
    const bytes = new Uint8Array((DOTS / 8) * height);
    for (let dot = 0; dot < DOTS * height; dot++)
      if (data[dot * 4] < 140) bytes[dot >> 3] |= 128 >> (dot & 7);
    return `\x1dv0\0${String.fromCharCode(DOTS / 8, 0, height, 0, ...bytes)}`;
  }

  function drawn(left, right, look) {
    const height = 36 * (look.size ?? 1);
    return picture(height, () => {
      write(look);
      pen.textAlign = look.middle ? 'center' : 'left';
      pen.fillText(left, look.middle ? DOTS / 2 : 0, height * 0.75, DOTS);
      pen.textAlign = 'right';
      pen.fillText(right, DOTS, height * 0.75, DOTS);
    });
  }

  const CELL = 6;

  /** A QR code in the middle of the paper, given as rows of dots. */
  const code = (rows) =>
    picture((rows.length + 2) * CELL, () =>
      rows.forEach((row, down) =>
        row.forEach((isDark, across) => {
          const x = DOTS / 2 + Math.round(across - rows.length / 2) * CELL;
          if (isDark) pen.fillRect(x, down * CELL, CELL, CELL);
        }),
      ),
    );

  function printed(left, right, { size = 1, bold, middle }) {
    const text = right ? left.padEnd(DOTS / LETTER / size - right.length) + right : left;
    const signs = [size > 1 && ['\x1d!\x11', '\x1d!\0'], bold && ['\x1bE\x01', '\x1bE\0']];
    const line = `${signs.filter(Boolean).reduce((inside, [on, off]) => on + inside + off, text)}\n`;
    // Printers accept this command only at the start of a line.
    return middle ? `\x1ba\x01${line}\x1ba\0` : line;
  }

  /** A line with text on the left and on the right. If the left text is long, it takes several lines. */
  function block({ left, right = '', ...look }) {
    const [words, end] = [plain(left), plain(right)];
    const lines = linesOf(words, look, DOTS - (end && widthOf(`${end} `, look)));
    return lines
      .map((line, nth) => {
        const last = nth === lines.length - 1 ? end : '';
        return (isPlain(line + last) ? printed : drawn)(line, last, look);
      })
      .join('');
  }

  const sums = (list, look) => list.map(([left, amount]) => ({ left, right: rupees(amount), ...look }));

  const bill = ({ lines, sums: parts, total, paid, tax }) => [
    ...lines.flatMap(({ name, quantity, amount, more }) => [
      { left: `${name}, ${quantity}`, right: rupees(amount) },
      ...(more ? [{ left: `  ${more}` }] : []),
    ]),
    RULE,
    ...sums(parts),
    { left: 'TOTAL', right: `Rs ${rupees(total)}`, bold: true },
    ...sums(paid),
    ...(tax ? [RULE, ...sums(tax)] : []),
  ];

  /** The lines of a kitchen ticket: large, and without prices. */
  const ticket = ({ lines }) => lines.map(({ name, quantity }) => ({ left: name, right: quantity, size: 2 }));

  async function escpos({ design, kind, doc }) {
    const isTicket = kind === 'kot';
    const middle = true;
    const text = [
      ...(doc.code ? [{ left: doc.code, middle }] : []),
      { left: design.heading, middle, bold: true },
      { left: design.address, middle },
      ...(doc.tax
        ? [
            { left: `GSTIN ${design.gstin}`, middle },
            { left: 'TAX INVOICE', middle, bold: true },
          ]
        : []),
      RULE,
      { left: doc.title, size: isTicket ? 2 : 1, bold: true },
      { left: doc.at },
      ...(doc.due ? [{ left: `FOR ${doc.due}`, size: 2 }] : []),
      RULE,
      ...(isTicket ? ticket(doc) : bill(doc)),
      RULE,
      ...doc.words.map((left) => ({ left })),
      ...(doc.notes ? [{ left: doc.notes, size: isTicket ? 2 : 1 }] : []),
      ...(isTicket ? [] : [{ left: design.footer, middle }]),
    ];
    return btoa(START + (doc.dots ? code(doc.dots) : '') + text.map(block).join('') + CUT);
  }

  return { escpos };
})();
