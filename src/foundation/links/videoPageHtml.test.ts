import { videoPageHtml } from './videoPageHtml';

test('special characters in the URL are escaped', () => {
  const page = videoPageHtml(`https://media.example/a.mp4?cut="1"&by='me'><script>`, { muted: true });
  expect(page).toContain(
    '<video src="https://media.example/a.mp4?cut=&quot;1&quot;&amp;by=&#39;me&#39;&gt;&lt;script&gt;" autoplay playsinline muted></video>',
  );
});
