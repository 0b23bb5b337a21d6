import CoreLocation

/// Reads where the phone is now. What the system remembers may be from hours ago.
final class FreshPosition: NSObject, CLLocationManagerDelegate {
    private static let patience = 8.0

    private let manager = CLLocationManager()
    private var tell: ((CLLocation?) -> Void)?

    /// On the main thread. Answers there, too, with nothing when the phone can't say.
    func read(_ tell: @escaping (CLLocation?) -> Void) {
        self.tell = tell
        manager.delegate = self
        manager.desiredAccuracy = kCLLocationAccuracyHundredMeters
        manager.requestLocation()
        DispatchQueue.main.asyncAfter(deadline: .now() + Self.patience) { self.finish(nil) }
    }

    func locationManager(_ manager: CLLocationManager, didUpdateLocations locations: [CLLocation]) {
        finish(locations.last)
    }

    func locationManager(_ manager: CLLocationManager, didFailWithError error: Error) {
        finish(nil)
    }

    private func finish(_ location: CLLocation?) {
        tell?(location)
        tell = nil
    }
}
