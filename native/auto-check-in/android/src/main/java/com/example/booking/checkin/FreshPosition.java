package com.example.booking.checkin;

import android.Manifest;
import android.annotation.SuppressLint;
import android.content.Context;
import android.content.pm.PackageManager;
import android.location.Location;
import android.location.LocationManager;
import android.os.Build;
import android.os.CancellationSignal;
import androidx.core.content.ContextCompat;
import androidx.core.location.LocationManagerCompat;
import java.util.concurrent.ArrayBlockingQueue;
import java.util.concurrent.BlockingQueue;
import java.util.concurrent.TimeUnit;
import org.json.JSONException;
import org.json.JSONObject;

/** Reads where the phone is now. */
class FreshPosition {

    /** Seconds. A push may be worked on for about twenty. */
    private static final long PATIENCE = 8;

    private final Context context;
    private final LocationManager manager;

    FreshPosition(Context context) {
        this.context = context;
        manager = (LocationManager) context.getSystemService(Context.LOCATION_SERVICE);
    }

    /** Also while the application is closed. */
    boolean isAllowed() {
        return (
            isGranted(Manifest.permission.ACCESS_FINE_LOCATION) &&
            (!BackgroundLocationPlugin.isAlwaysApart() || isGranted(Manifest.permission.ACCESS_BACKGROUND_LOCATION))
        );
    }

    private boolean isGranted(String permission) {
        return ContextCompat.checkSelfPermission(context, permission) == PackageManager.PERMISSION_GRANTED;
    }

    /** A position for the script, or JSON's null when the phone can't say. */
    @SuppressLint("MissingPermission")
    Object read() throws InterruptedException, JSONException {
        BlockingQueue<Object> answer = new ArrayBlockingQueue<>(1);
        CancellationSignal stop = new CancellationSignal();
        LocationManagerCompat.getCurrentLocation(manager, provider(), stop, Runnable::run, (Location location) ->
            answer.offer(location == null ? JSONObject.NULL : location)
        );
        Object found = answer.poll(PATIENCE, TimeUnit.SECONDS);
        stop.cancel();
        if (!(found instanceof Location)) return JSONObject.NULL;
        Location location = (Location) found;
        return new JSONObject().put("latitude", location.getLatitude()).put("longitude", location.getLongitude());
    }

    private String provider() {
        boolean isFused = Build.VERSION.SDK_INT >= Build.VERSION_CODES.S && manager.hasProvider(LocationManager.FUSED_PROVIDER);
        if (isFused) return LocationManager.FUSED_PROVIDER;
        // Indoors, satellites are out of reach.
        boolean hasNetwork = manager.isProviderEnabled(LocationManager.NETWORK_PROVIDER);
        return hasNetwork ? LocationManager.NETWORK_PROVIDER : LocationManager.GPS_PROVIDER;
    }
}
