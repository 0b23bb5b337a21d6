// swift-tools-version: 5.9
import PackageDescription

let package = Package(
    name: "AutoCheckIn",
    platforms: [.iOS(.v15)],
    products: [
        .library(name: "AutoCheckIn", targets: ["AutoCheckIn"])
    ],
    dependencies: [
        .package(url: "https://github.com/ionic-team/capacitor-swift-pm.git", from: "8.0.0"),
        .package(url: "https://github.com/firebase/firebase-ios-sdk.git", from: "12.0.0"),
        .package(name: "CapacitorBackgroundRunner", path: "../node_modules/@capacitor/background-runner")
    ],
    targets: [
        .target(
            name: "AutoCheckIn",
            dependencies: [
                .product(name: "Capacitor", package: "capacitor-swift-pm"),
                .product(name: "Cordova", package: "capacitor-swift-pm"),
                .product(name: "FirebaseCore", package: "firebase-ios-sdk"),
                .product(name: "FirebaseMessaging", package: "firebase-ios-sdk"),
                .product(name: "CapacitorBackgroundRunner", package: "CapacitorBackgroundRunner")
            ],
            path: "ios/Sources/AutoCheckIn")
    ]
)
