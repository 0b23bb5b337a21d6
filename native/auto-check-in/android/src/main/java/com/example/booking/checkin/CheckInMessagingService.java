package com.example.booking.checkin;

import android.util.Log;
import androidx.annotation.NonNull;
import com.capacitorjs.plugins.pushnotifications.MessagingService;
import com.google.firebase.messaging.RemoteMessage;
import io.ionic.backgroundrunner.plugin.BackgroundRunner;
import io.ionic.backgroundrunner.plugin.RunnerConfig;
import java.util.Map;
import kotlin.coroutines.EmptyCoroutineContext;
import kotlinx.coroutines.BuildersKt;
import org.json.JSONException;
import org.json.JSONObject;

/** Lets the background script see to pushes, which Android hands to no script by itself. */
public class CheckInMessagingService extends MessagingService {

    private static final String TAG = "CheckIn";

    @Override
    public void onMessageReceived(@NonNull RemoteMessage message) {
        super.onMessageReceived(message);
        Map<String, String> push = message.getData();
        if (!push.containsKey("aud") || !push.containsKey("reservationid")) return;
        try {
            dispatch(withPosition(push));
        } catch (InterruptedException error) {
            Thread.currentThread().interrupt();
        } catch (Exception error) {
            Log.e(TAG, "The background script has failed", error);
        }
    }

    /** The runner's own position is the oldest that the phone remembers. */
    private JSONObject withPosition(Map<String, String> push) throws JSONException, InterruptedException {
        JSONObject event = new JSONObject(push);
        FreshPosition position = new FreshPosition(this);
        boolean mayLocate = position.isAllowed();
        event.put("mayLocate", mayLocate);
        if (mayLocate) event.put("position", position.read());
        return event;
    }

    private void dispatch(JSONObject event) throws InterruptedException {
        BackgroundRunner runner = new BackgroundRunner(this);
        RunnerConfig config = runner.getConfig();
        if (config == null) throw new IllegalStateException("The shell's configuration names no script");
        config.setEvent("autocheckin");
        runner.start();
        try {
            BuildersKt.runBlocking(EmptyCoroutineContext.INSTANCE, (scope, continuation) ->
                runner.execute(this, config, event, null, continuation)
            );
        } finally {
            runner.shutdown();
        }
    }
}
