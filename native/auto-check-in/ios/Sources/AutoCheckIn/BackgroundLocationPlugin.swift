import Capacitor
import CoreLocation

/// Says whether the application may know where it is while it is closed, and asks for that. The
/// background runner takes a permission "while in use" for enough, and answers before people have.
@objc(BackgroundLocationPlugin)
public class BackgroundLocationPlugin: CAPPlugin, CAPBridgedPlugin, CLLocationManagerDelegate {
    public let identifier = "BackgroundLocationPlugin"
    public let jsName = "BackgroundLocation"
    public let pluginMethods: [CAPPluginMethod] = [
        CAPPluginMethod(name: "checkPermissions", returnType: CAPPluginReturnPromise),
        CAPPluginMethod(name: "requestPermissions", returnType: CAPPluginReturnPromise)
    ]

    private var manager: CLLocationManager?
    private var waiting: [CAPPluginCall] = []

    @objc override public func checkPermissions(_ call: CAPPluginCall) {
        answer(call, CLLocationManager().authorizationStatus)
    }

    @objc override public func requestPermissions(_ call: CAPPluginCall) {
        DispatchQueue.main.async {
            let manager = self.manager ?? CLLocationManager()
            self.manager = manager
            guard manager.authorizationStatus == .notDetermined else {
                return self.answer(call, manager.authorizationStatus)
            }
            self.waiting.append(call)
            manager.delegate = self
            manager.requestAlwaysAuthorization()
        }
    }

    /// Also called as soon as there is a delegate, before anybody has answered.
    public func locationManagerDidChangeAuthorization(_ manager: CLLocationManager) {
        guard manager.authorizationStatus != .notDetermined else { return }
        waiting.forEach { answer($0, manager.authorizationStatus) }
        waiting = []
    }

    private func answer(_ call: CAPPluginCall, _ status: CLAuthorizationStatus) {
        switch status {
        case .authorizedAlways: call.resolve(["location": "granted"])
        case .notDetermined: call.resolve(["location": "prompt"])
        default: call.resolve(["location": "denied"])
        }
    }
}
