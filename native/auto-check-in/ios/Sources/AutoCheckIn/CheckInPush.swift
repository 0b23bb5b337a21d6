import Capacitor
import CapacitorBackgroundRunner
import CoreLocation
import FirebaseCore
import FirebaseMessaging
import UIKit

/// What the application's delegate hears of pushes.
public enum CheckInPush {
    /// The system ends an application that works on a push for more than 30 seconds.
    private static let patience = 25.0

    /// Without its settings, Firebase would end the application.
    public static func start() {
        let settings = Bundle.main.path(forResource: "GoogleService-Info", ofType: "plist")
        if settings != nil { FirebaseApp.configure() }
    }

    /// The booking server sends by Firebase, which has an address of its own for the phone.
    public static func registered(deviceToken: Data) {
        guard FirebaseApp.app() != nil else {
            return failed(CocoaError(.fileNoSuchFile))
        }
        Messaging.messaging().apnsToken = deviceToken
        Messaging.messaging().token { token, error in
            if let token = token {
                NotificationCenter.default.post(
                    name: .capacitorDidRegisterForRemoteNotifications, object: token)
            } else if let error = error {
                failed(error)
            }
        }
    }

    public static func failed(_ error: Error) {
        NotificationCenter.default.post(
            name: .capacitorDidFailToRegisterForRemoteNotifications, object: error)
    }

    /// Lets the background script see to a push. Called on the main thread.
    public static func received(
        _ push: [AnyHashable: Any],
        completion: @escaping (UIBackgroundFetchResult) -> Void
    ) {
        var isDone = false
        func finish(_ result: UIBackgroundFetchResult) {
            if !isDone { completion(result) }
            isDone = true
        }
        guard push["aud"] != nil, push["reservationid"] != nil else { return finish(.noData) }
        DispatchQueue.main.asyncAfter(deadline: .now() + patience) { finish(.failed) }

        var event = push
        let status = CLLocationManager().authorizationStatus
        let isOpen = UIApplication.shared.applicationState == .active
        let mayLocate = status == .authorizedAlways || (isOpen && status == .authorizedWhenInUse)
        event["mayLocate"] = mayLocate
        guard mayLocate else { return run(event, finish) }
        let position = FreshPosition()
        position.read { location in
            // Held until it has answered.
            _ = position
            event["position"] = NSNull()
            if let coordinate = location?.coordinate {
                event["position"] = [
                    "latitude": coordinate.latitude, "longitude": coordinate.longitude
                ]
            }
            run(event, finish)
        }
    }

    /// The runner blocks its thread until the script has ended.
    private static func run(
        _ event: [AnyHashable: Any],
        _ finish: @escaping (UIBackgroundFetchResult) -> Void
    ) {
        DispatchQueue.global(qos: .userInitiated).async {
            // It runs the event that its configuration names, whatever is said here.
            BackgroundRunnerPlugin.dispatchEvent(event: "autocheckin", eventArgs: event) { result in
                let isSuccess = (try? result.get()) != nil
                DispatchQueue.main.async { finish(isSuccess ? .newData : .failed) }
            }
        }
    }
}
