/** The bundler's handle of a sound file: a number on the phone, an address in the browser. */
declare module '*.wav' {
  const sound: number;
  export default sound;
}

declare module '*.png' {
  const picture: number;
  export default picture;
}
