/** What importing a sound file gives: a number on phones, a URL in browsers. */
declare module '*.wav' {
  const sound: number;
  export default sound;
}

declare module '*.png' {
  const picture: number;
  export default picture;
}
