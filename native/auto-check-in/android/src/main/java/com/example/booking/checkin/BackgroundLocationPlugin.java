package com.example.booking.checkin;

import android.Manifest;
import android.os.Build;
import com.getcapacitor.JSObject;
import com.getcapacitor.PermissionState;
import com.getcapacitor.Plugin;
import com.getcapacitor.PluginCall;
import com.getcapacitor.PluginMethod;
import com.getcapacitor.annotation.CapacitorPlugin;
import com.getcapacitor.annotation.Permission;
import com.getcapacitor.annotation.PermissionCallback;

/**
 * Says whether the application may know where it is while it is closed, and asks for that. Android
 * wants to be asked twice: first for a position while the application is in use.
 */
@CapacitorPlugin(
    name = "BackgroundLocation",
    permissions = {
        @Permission(
            alias = BackgroundLocationPlugin.IN_USE,
            strings = { Manifest.permission.ACCESS_COARSE_LOCATION, Manifest.permission.ACCESS_FINE_LOCATION }
        ),
        @Permission(
            alias = BackgroundLocationPlugin.ALWAYS,
            strings = { Manifest.permission.ACCESS_BACKGROUND_LOCATION }
        )
    }
)
public class BackgroundLocationPlugin extends Plugin {

    static final String IN_USE = "inUse";
    static final String ALWAYS = "always";

    @Override
    @PluginMethod
    public void checkPermissions(PluginCall call) {
        PermissionState inUse = getPermissionState(IN_USE);
        boolean isEnough = inUse != PermissionState.GRANTED || !isAlwaysApart();
        PermissionState state = isEnough ? inUse : getPermissionState(ALWAYS);
        call.resolve(new JSObject().put("location", state.toString()));
    }

    @Override
    @PluginMethod
    public void requestPermissions(PluginCall call) {
        requestPermissionForAlias(IN_USE, call, "requestAlways");
    }

    @PermissionCallback
    private void requestAlways(PluginCall call) {
        if (getPermissionState(IN_USE) == PermissionState.GRANTED && isAlwaysApart()) {
            requestPermissionForAlias(ALWAYS, call, "answer");
        } else {
            checkPermissions(call);
        }
    }

    @PermissionCallback
    private void answer(PluginCall call) {
        checkPermissions(call);
    }

    /** Older phones know one permission for both. */
    static boolean isAlwaysApart() {
        return Build.VERSION.SDK_INT >= Build.VERSION_CODES.Q;
    }
}
