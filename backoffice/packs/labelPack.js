/**
 * Draws the shop's labels. Phones fetch this script and run it in an empty page; the back office runs it too.
 * A label is drawn once, in black and white dots, so that the preview shows exactly what is printed.
 */
globalThis.KVRLabel = (() => {
  const DOTS_PER_MM = 8;
  const BLACK = 0xff000000;
  const WHITE = 0xffffffff;
  const DAY_MS = 86_400_000;
  /** The smallest font size, in dots, that a thermal printer prints clearly. */
  const SMALLEST = 15;
  const MONTHS = ['Jan', 'Feb', 'Mar', 'Apr', 'May', 'Jun', 'Jul', 'Aug', 'Sep', 'Oct', 'Nov', 'Dec'];

  const rupees = (amount) => {
    const paise = Number.isInteger(Number(amount)) ? 0 : 2;
    const digits = { minimumFractionDigits: paise, maximumFractionDigits: paise };
    return `₹${Number(amount).toLocaleString('en-IN', digits)}`;
  };
  const weight = (grams) => (grams >= 1000 ? `${grams / 1000} kg` : `${grams} g`);
  const digits = (value) => String(value).padStart(6, '0');
  const dateText = (day) => `${day.getUTCDate()} ${MONTHS[day.getUTCMonth()]} ${day.getUTCFullYear()}`;

  function labelTexts({ product, qualityId, variationId, mfg, price }) {
    const grade = product.qualities.find(({ id }) => id === qualityId);
    const pack = product.variations.find(({ id }) => id === variationId);
    const made = new Date(`${mfg}T00:00:00Z`);
    const isWeighed = product.unit === 'Kg';
    const unit = isWeighed ? 'kg' : product.unit;
    const amount = price || pack?.price || grade.price_per_kg;
    return {
      pname: product.name,
      qname: product.qualities.length > 1 ? grade.quality_name : '',
      vname: pack?.label ?? 'Loose',
      grams: pack?.grams ?? 0,
      price_text: pack ? rupees(amount) : `${rupees(amount)}/${unit}`,
      code: digits(qualityId) + digits(variationId || 0),
      mfg: dateText(made),
      exp: product.shelf_days ? dateText(new Date(made.getTime() + product.shelf_days * DAY_MS)) : '',
      lot: `L${mfg.slice(2).replaceAll('-', '')}`,
      // The law requires the price of a gram or kilogram next to the price of the pack.
      unit_price: pack?.grams
        ? pack.grams < 1000
          ? `${rupees(amount / pack.grams)}/g`
          : `${rupees((amount / pack.grams) * 1000)}/kg`
        : '',
    };
  }

  /** The canvas of a label. Positions and sizes are in dots. */
  class Sheet {
    constructor(widthMm, heightMm) {
      this.width = widthMm * DOTS_PER_MM;
      this.height = heightMm * DOTS_PER_MM;
      const { width, height } = this;
      this.canvas = Object.assign(document.createElement('canvas'), { width, height });
      this.pen = this.canvas.getContext('2d', { willReadFrequently: true });
      this.pen.fillStyle = '#fff';
      this.box(0, 0, width, height);
      this.pen.fillStyle = '#000';
    }

    box(x, y, width, height) {
      this.pen.fillRect(x, y, width, height);
    }

    write(size, bold) {
      this.pen.font = `${bold ? 700 : 400} ${size}px Roboto, Arial, sans-serif`;
      return this.pen;
    }

    /** Writes one line, squeezed if it is wider than `room`. */
    text(words, x, y, size, { room = this.width - x - 16, bold = false, right = false } = {}) {
      const pen = this.write(size, bold);
      pen.textAlign = right ? 'right' : 'left';
      pen.fillText(words, x, y, room);
    }

    lines(words, size, room, bold) {
      const pen = this.write(size, bold);
      const lines = [''];
      for (const word of words.split(' ')) {
        const longer = `${lines.at(-1)} ${word}`.trim();
        if (!lines.at(-1) || pen.measureText(longer).width <= room) lines[lines.length - 1] = longer;
        else lines.push(word);
      }
      return lines;
    }

    /**
     * Writes a text no higher than `most` lines, in smaller letters if it is long. Returns the
     * position of the next line.
     */
    paragraph(words, x, y, size, { room = this.width - x - 16, bold = false, most = 9 } = {}) {
      let letters = size;
      let lines = this.lines(words, letters, room, bold);
      while (lines.length * letters > most * size && letters > SMALLEST)
        lines = this.lines(words, --letters, room, bold);
      const rest = lines.splice(Math.floor((most * size) / letters) - 1).join(' ');
      if (rest) lines.push(rest);
      lines.forEach((line, nth) => this.text(line, x, y + nth * letters * 1.22, letters, { room, bold }));
      return y + ((lines.length - 1) * letters + size) * 1.22;
    }

    code(text, x, y, cell) {
      const rows = qrCode(text);
      this.dots(rows, x, y, cell);
      this.text(text, x, y + rows.length * cell + 18, 16, { room: rows.length * cell });
    }

    /** Draws a QR code, given as rows of dark and light dots. */
    dots(rows, x, y, cell) {
      rows.forEach((row, down) =>
        row.forEach((isDark, across) => {
          if (isDark) this.box(x + across * cell, y + down * cell, cell, cell);
        }),
      );
    }
  }

  function netText({ vname, grams }, { unit }) {
    if (grams) return unit === 'Kg' ? `Net ${weight(grams)}` : `${vname} · Net ${weight(grams)}`;
    return unit === 'Kg' ? 'Sold loose by weight' : `1 ${unit === 'Pcs' ? 'piece' : unit.toLowerCase()}`;
  }

  const LAYOUTS = {
    sticker(words, { product }) {
      const sheet = new Sheet(50, 25);
      const room = 250;
      const below = sheet.paragraph(words.pname, 14, 33, 26, { room, bold: true, most: 2 });
      sheet.text([words.qname, netText(words, product)].filter(Boolean).join(' · '), 14, below - 7, 18, {
        room,
      });
      sheet.text(`MRP ${words.price_text}`, 14, 134, 35, { room, bold: true });
      sheet.text('Incl. of all taxes', 276, 172, 14, { room: 112 });
      sheet.text(`Pkd ${words.mfg}`, 14, 162, 17, { room });
      if (words.exp) sheet.text(`Best before ${words.exp}`, 14, 185, 17, { room });
      sheet.code(words.code, 278, 16, 5);
      return sheet;
    },

    ingredients(words, { product, design, seller }) {
      const sheet = new Sheet(100, 50);
      sheet.text(design.heading, 20, 32, 18, { room: 400 });
      sheet.text(`FSSAI Lic. No. ${seller.fssai}`, 780, 32, 18, { room: 330, right: true });
      sheet.text(words.pname, 20, 78, 42, { room: 760, bold: true });
      sheet.text([words.qname, netText(words, product)].filter(Boolean).join(' · '), 20, 112, 24, {
        room: 760,
      });
      sheet.box(20, 128, 760, 2);
      const next = sheet.paragraph(`Ingredients: ${product.ingredients}.`, 20, 156, 19, {
        room: 760,
        most: 4,
      });
      sheet.text(`Contains ${product.allergens}.`, 20, next + 4, 19, { room: 760, bold: true });
      sheet.box(20, 262, 760, 2);
      sheet.text(`MRP ${words.price_text}`, 20, 310, 42, { room: 600, bold: true });
      sheet.text(['Incl. of all taxes', words.unit_price].filter(Boolean).join(' · '), 20, 336, 17, {
        room: 600,
      });
      sheet.text(`Pkd ${words.mfg} · Lot ${words.lot}`, 20, 362, 19, { room: 600 });
      if (words.exp) sheet.text(`Best before ${words.exp}`, 20, 386, 19, { room: 600, bold: true });
      sheet.code(words.code, 672, 268, 5);
      return sheet;
    },

    full(words, { product, design, seller }) {
      const sheet = new Sheet(100, 150);
      const room = 760;
      sheet.text(design.heading, 20, 44, 26, { room: 540 });
      const below = sheet.paragraph(words.pname, 20, 104, 54, { room: 540, bold: true, most: 2 });
      sheet.text(words.qname || product.kind, 20, below - 18, 26, { room: 540 });
      sheet.code(words.code, 622, 30, 7);
      sheet.box(20, 226, room, 3);
      sheet.text(netText(words, product), 20, 270, 30, { room: 350, bold: true });
      sheet.text(`MRP ${words.price_text}`, 780, 276, 46, { room: 390, bold: true, right: true });
      sheet.text(['Incl. of all taxes', words.unit_price].filter(Boolean).join(' · '), 780, 304, 20, {
        room: 390,
        right: true,
      });
      sheet.text(`Packed ${words.mfg}`, 20, 304, 22, { room: 350 });
      sheet.text(words.exp ? `Best before ${words.exp}` : 'Best before: see pack', 20, 334, 22, {
        room: 350,
        bold: true,
      });
      sheet.text(`Lot ${words.lot}`, 780, 334, 22, { room: 390, right: true });
      sheet.box(20, 352, room, 3);

      let y = sheet.paragraph(`Ingredients: ${product.ingredients}.`, 20, 388, 24, { room, most: 5 });
      y = sheet.paragraph(`Contains ${product.allergens}.`, 20, y + 6, 24, { room, bold: true, most: 2 });
      sheet.text('Nutrition', 20, y + 30, 24, { bold: true, room: 350 });
      sheet.text('per 100 g, about', 780, y + 30, 20, { room: 350, right: true });
      y += 42;
      for (const [name, amount] of product.nutrition) {
        sheet.box(20, y, room, 1);
        sheet.text(name, 20, y + 34, 26, { room: 500 });
        sheet.text(amount, 780, y + 34, 26, { room: 220, right: true });
        y += 48;
      }
      sheet.box(20, y, room, 3);
      y = sheet.paragraph(product.storage, 20, y + 38, 24, { room, most: 2 });
      sheet.paragraph(`Packed and sold by ${seller.name}, ${seller.address}.`, 20, y + 10, 24, {
        room,
        most: 3,
      });
      sheet.text(`Customer care ${seller.phone} · ${seller.email}`, 20, 1138, 24, { room });
      sheet.text(`FSSAI Lic. No. ${seller.fssai}`, 20, 1174, 26, { room, bold: true });
      return sheet;
    },
  };

  const ROOM = 760;

  /** The label that the courier reads on a parcel. `code` is a QR code that shows the way to the door. */
  function parcelSheet({ to, parcel, cod, code, seller }) {
    const sheet = new Sheet(100, 150);
    sheet.text(seller.name, 20, 44, 28, { bold: true });
    sheet.text(`${seller.address} · ${seller.phone}`, 20, 76, 20, { room: ROOM });
    sheet.box(20, 94, ROOM, 3);
    sheet.text('TO', 20, 132, 24, { bold: true });
    let y = sheet.paragraph(to.name, 20, 188, 50, { room: ROOM, bold: true, most: 2 });
    sheet.text(to.phone, 20, y, 40, { bold: true });
    y = sheet.paragraph(to.address, 20, y + 54, 34, { room: ROOM, most: 5 });
    if (to.landmark) y = sheet.paragraph(`Near ${to.landmark}`, 20, y, 30, { room: ROOM, most: 2 });
    sheet.paragraph([to.city, to.state].filter(Boolean).join(', '), 20, y, 34, { room: ROOM, most: 1 });
    sheet.box(20, 700, ROOM, 3);
    sheet.text(to.pincode, 20, 780, 76, { room: 400, bold: true });
    sheet.text(cod ? `COD ${rupees(cod)}` : 'PREPAID', 20, 862, 58, { room: 400, bold: true });
    if (cod) sheet.text('Collect in cash at the door', 20, 896, 24, { room: 400 });
    parcel.forEach((line, nth) => sheet.text(line, 20, 946 + nth * 38, 28, { room: 400 }));
    const cell = Math.floor(350 / code.length);
    sheet.dots(code, 780 - cell * code.length, 730, cell);
    sheet.text('Scan for the way to the door', 780, 1112, 22, { room: 350, right: true });
    return sheet;
  }

  /** Makes every dot of the drawing black or white, because the printer knows no greys. */
  function dotsOf({ pen, width, height }) {
    const picked = pen.getImageData(0, 0, width, height);
    const dots = new Uint32Array(picked.data.buffer);
    // The lowest of a dot's four bytes is its red value.
    for (let at = 0; at < dots.length; at++) dots[at] = (dots[at] & 255) < 140 ? BLACK : WHITE;
    pen.putImageData(picked, 0, 0);
    return dots;
  }

  /** The print job in the printer's own language. In its bitmaps a 0 is a black dot. */
  function jobOf({ width, height }, dots, { gapMm = 2, density = 8, copies = 1 }) {
    const bytesWide = width / 8;
    const bytes = new Uint8Array(bytesWide * height);
    for (let dot = 0; dot < width * height; dot++)
      if (dots[dot] === WHITE) bytes[dot >> 3] |= 128 >> (dot & 7);
    let picture = '';
    for (let at = 0; at < bytes.length; at += 8192)
      picture += String.fromCharCode(...bytes.subarray(at, at + 8192));
    return [
      `SIZE ${width / DOTS_PER_MM} mm,${height / DOTS_PER_MM} mm`,
      `GAP ${gapMm} mm,0 mm`,
      'DIRECTION 1,0',
      'REFERENCE 0,0',
      `DENSITY ${density}`,
      'CLS',
      `BITMAP 0,0,${bytesWide},${height},0,${picture}`,
      `PRINT 1,${copies}`,
      '',
    ].join('\r\n');
  }

  /** Returns the label as a picture and as a print job, or only the one that `want` names. */
  async function drawn(sheet, input) {
    const dots = dotsOf(sheet);
    return {
      png_b64: input.want === 'tspl' ? '' : sheet.canvas.toDataURL('image/png').split(',')[1],
      tspl_b64: input.want === 'png' ? '' : btoa(jobOf(sheet, dots, input)),
      w_mm: sheet.width / DOTS_PER_MM,
      h_mm: sheet.height / DOTS_PER_MM,
      w_dots: sheet.width,
      h_dots: sheet.height,
    };
  }

  async function label(input) {
    const words = labelTexts(input);
    return { ...(await drawn(LAYOUTS[input.type](words, input), input)), label: words };
  }

  const parcel = (input) => drawn(parcelSheet(input), input);

  /** Multiplies in the finite field of 256 numbers that QR codes use for error correction. */
  function times(one, other) {
    let product = 0;
    for (let bit = 7; bit >= 0; bit--) {
      product = (product << 1) ^ ((product >> 7) * 0x11d);
      product ^= ((other >> bit) & 1) * one;
    }
    return product;
  }

  const QR_SIDE = 21;
  const QR_DATA_BYTES = 16;
  /** Factors for the ten error correction bytes, with which a damaged code can still be read. */
  const QR_FACTORS = [216, 194, 159, 111, 199, 94, 95, 113, 157, 193];
  /** The format bits: up to 15 % of the code may be damaged, and every second dot is inverted. */
  const QR_FORMAT = 0x5412;

  /** Makes the smallest QR code, which has room for up to 34 digits, as rows of dark and light dots. */
  function qrCode(number) {
    const bits = (value, count) => value.toString(2).padStart(count, '0');
    let text = `0001${bits(number.length, 10)}`;
    for (const group of number.match(/\d{1,3}/g)) text += bits(Number(group), [0, 4, 7, 10][group.length]);
    text = `${text}0000`;
    text = text.padEnd(Math.ceil(text.length / 8) * 8, '0');
    const bytes = text.match(/\d{8}/g).map((byte) => parseInt(byte, 2));
    for (let pad = 0xec; bytes.length < QR_DATA_BYTES; pad ^= 0xec ^ 0x11) bytes.push(pad);
    const rest = QR_FACTORS.map(() => 0);
    for (const byte of bytes) {
      const factor = byte ^ rest.shift();
      rest.push(0);
      QR_FACTORS.forEach((one, nth) => (rest[nth] ^= times(one, factor)));
    }
    const stream = [...bytes, ...rest].map((byte) => bits(byte, 8)).join('');

    const rows = Array.from({ length: QR_SIDE }, () => Array(QR_SIDE).fill(undefined));
    const last = QR_SIDE - 1;
    // The position markers in three corners, each with a light border.
    for (const [middleX, middleY] of [
      [3, 3],
      [last - 3, 3],
      [3, last - 3],
    ]) {
      rows.forEach((row, y) => {
        for (let x = 0; x < QR_SIDE; x++) {
          const ring = Math.max(Math.abs(x - middleX), Math.abs(y - middleY));
          if (ring < 5) row[x] = ring !== 2 && ring !== 4;
        }
      });
    }
    for (let at = 8; at <= last - 8; at++) rows[6][at] = rows[at][6] = at % 2 === 0;
    const format = (nth) => ((QR_FORMAT >> nth) & 1) === 1;
    for (let nth = 0; nth < 15; nth++) {
      const near = nth < 6 ? nth : nth < 8 ? nth + 1 : nth === 8 ? 7 : 14 - nth;
      if (nth < 8) rows[near][8] = rows[8][last - nth] = format(nth);
      else rows[8][near] = rows[last - 14 + nth][8] = format(nth);
    }
    rows[last - 7][8] = true;

    let read = 0;
    for (let right = last; right > 0; right -= 2) {
      // This column holds the timing pattern and no data.
      if (right === 6) right = 5;
      const isUpward = ((right + 1) & 2) === 0;
      for (let step = 0; step < QR_SIDE; step++) {
        const y = isUpward ? last - step : step;
        for (const x of [right, right - 1]) {
          if (rows[y][x] === undefined) rows[y][x] = (stream[read++] === '1') !== ((x + y) % 2 === 0);
        }
      }
    }
    return rows;
  }

  return { label, parcel };
})();
