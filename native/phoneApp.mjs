// Makes a platform's project with all that the application needs there, or brings the built client
// into the projects: npm run add -- android, npm run add -- ios, npm run sync.
import { spawnSync } from 'node:child_process'
import { cpSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'

const folder = import.meta.dirname
const [command, platform] = process.argv.slice(2)

const deviceUses = {
  NSCameraUsageDescription: 'To scan the codes of places and reservations.',
  NSLocationWhenInUseUsageDescription: 'To check you in when you arrive at your reserved place.',
  NSLocationAlwaysAndWhenInUseUsageDescription:
    'To check you in when you arrive at your reserved place, also while the app is closed.',
}

const edits = {
  android: {
    'android/app/build.gradle': [
      // Where the background runner keeps its engine.
      [
        `dirs '../capacitor-cordova-android-plugins/src/main/libs', 'libs'`,
        `dirs '../capacitor-cordova-android-plugins/src/main/libs', 'libs', '../../node_modules/@capacitor/background-runner/android/src/main/libs'`,
      ],
    ],
    'android/app/src/main/AndroidManifest.xml': [
      ['<manifest ', '<manifest xmlns:tools="http://schemas.android.com/tools" '],
      // The login token stays on this phone.
      ['android:allowBackup="true"', 'android:allowBackup="false"'],
      [
        '</intent-filter>',
        `</intent-filter>

            <intent-filter>
                <action android:name="android.intent.action.VIEW" />
                <category android:name="android.intent.category.DEFAULT" />
                <category android:name="android.intent.category.BROWSABLE" />
                <data android:scheme="fennoro" />
            </intent-filter>`,
      ],
      // Pushes go to one service only; ours hands them on to this one.
      [
        '</application>',
        `    <service
            android:name="com.capacitorjs.plugins.pushnotifications.MessagingService"
            tools:node="remove" />
    </application>`,
      ],
      [
        '<!-- Permissions -->',
        `<uses-feature android:name="android.hardware.camera" android:required="false" />
    <uses-permission android:name="android.permission.CAMERA" />`,
      ],
    ],
  },
  ios: {
    // The client's styles and scripts need the WebKit that came with it.
    'ios/App/App.xcodeproj/project.pbxproj': [
      [/IPHONEOS_DEPLOYMENT_TARGET = [\d.]+;/g, 'IPHONEOS_DEPLOYMENT_TARGET = 17.5;'],
    ],
    'ios/App/App/Info.plist': [
      [
        /<\/dict>\s*<\/plist>/,
        `${Object.entries(deviceUses)
          .map(([key, text]) => `\t<key>${key}</key>\n\t<string>${text}</string>\n`)
          .join('')}\t<key>UIBackgroundModes</key>
	<array>
		<string>location</string>
		<string>remote-notification</string>
	</array>
	<key>FirebaseAppDelegateProxyEnabled</key>
	<false/>
	<key>CFBundleURLTypes</key>
	<array>
		<dict>
			<key>CFBundleURLSchemes</key>
			<array>
				<string>fennoro</string>
			</array>
		</dict>
	</array>
</dict>
</plist>`,
      ],
    ],
    'ios/App/App/AppDelegate.swift': [
      ['import Capacitor\n', 'import Capacitor\nimport AutoCheckIn\n'],
      ['        return true\n', '        CheckInPush.start()\n        return true\n'],
      [
        /$/,
        `
extension AppDelegate {
    @objc func application(
        _ application: UIApplication,
        didRegisterForRemoteNotificationsWithDeviceToken deviceToken: Data
    ) {
        CheckInPush.registered(deviceToken: deviceToken)
    }

    @objc func application(
        _ application: UIApplication,
        didFailToRegisterForRemoteNotificationsWithError error: Error
    ) {
        CheckInPush.failed(error)
    }

    @objc func application(
        _ application: UIApplication,
        didReceiveRemoteNotification userInfo: [AnyHashable: Any],
        fetchCompletionHandler completionHandler: @escaping (UIBackgroundFetchResult) -> Void
    ) {
        CheckInPush.received(userInfo, completion: completionHandler)
    }
}
`,
      ],
    ],
  },
}

function capacitor(...words) {
  const { status } = spawnSync('npx', ['--no-install', 'cap', ...words], {
    cwd: folder,
    stdio: 'inherit',
    shell: process.platform === 'win32',
  })
  if (status !== 0) process.exit(status ?? 1)
}

/** The web server's packed files have no use in an app, and Android's tools stumble over them. */
function takeClient() {
  const www = join(folder, 'www')
  rmSync(www, { recursive: true, force: true })
  cpSync(join(folder, '../dist'), www, {
    recursive: true,
    filter: (file) => !/\.(br|gz)$/.test(file),
  })
}

function edit(file, changes) {
  const path = join(folder, file)
  let text = readFileSync(path, 'utf8')
  for (const [found, replacement] of changes) {
    const changed = text.replace(found, () => replacement)
    if (changed === text) throw new Error(`${file} has no ${found}`)
    text = changed
  }
  writeFileSync(path, text)
}

if (command === 'add' && !(platform in edits)) {
  console.error('Which platform? npm run add -- android, or npm run add -- ios')
  process.exit(1)
}
takeClient()
if (command === 'add') {
  capacitor('add', platform)
  for (const [file, changes] of Object.entries(edits[platform])) edit(file, changes)
} else {
  capacitor('sync')
}
