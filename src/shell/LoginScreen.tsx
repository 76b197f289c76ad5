import { Text, View } from 'react-native';

export function LoginScreen(_props: { onSuccess: () => void }) {
  return (
    <View>
      <Text>Sign in</Text>
    </View>
  );
}
